const icon = (drawing: string) =>
  `<svg viewBox="0 0 16 16" width="16" height="16" fill="none" stroke="currentColor" stroke-width="1.5" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${drawing}</svg>`;

/** Markup, for the element builder's `html`. */
export const ICONS = {
  eye: icon('<path d="M1.5 8S4 3.5 8 3.5 14.5 8 14.5 8 12 12.5 8 12.5 1.5 8 1.5 8Z"/><circle cx="8" cy="8" r="2"/>'),
  eyeOff: icon(
    '<path d="M1.5 8S4 3.5 8 3.5 14.5 8 14.5 8 12 12.5 8 12.5 1.5 8 1.5 8Z"/><circle cx="8" cy="8" r="2"/><path d="m2.5 13.5 11-11"/>',
  ),
  lock: icon('<rect x="3" y="7" width="10" height="7" rx="1.5"/><path d="M5 7V5a3 3 0 0 1 6 0v2"/>'),
  unlock: icon('<rect x="3" y="7" width="10" height="7" rx="1.5"/><path d="M5 7V5a3 3 0 0 1 5.8-1"/>'),
  up: icon('<path d="m4 10 4-4 4 4"/>'),
  down: icon('<path d="m4 6 4 4 4-4"/>'),
  zoomIn: icon('<circle cx="7" cy="7" r="4.5"/><path d="m10.5 10.5 4 4M5 7h4M7 5v4"/>'),
  zoomOut: icon('<circle cx="7" cy="7" r="4.5"/><path d="m10.5 10.5 4 4M5 7h4"/>'),
  fit: icon('<path d="M2 5.5V2h3.5M10.5 2H14v3.5M14 10.5V14h-3.5M5.5 14H2v-3.5"/>'),
  layers: icon('<path d="m8 2 6 3-6 3-6-3 6-3Z"/><path d="m2 8 6 3 6-3M2 11l6 3 6-3"/>'),
  pin: icon('<path d="M8 14.5S3 10 3 6.5a5 5 0 0 1 10 0c0 3.5-5 8-5 8Z"/><circle cx="8" cy="6.5" r="1.75"/>'),
  add: icon('<rect x="2" y="2" width="12" height="12" rx="2"/><path d="M8 5v6M5 8h6"/>'),
  map: icon('<path d="m1.5 4 4-2 5 2 4-2v10l-4 2-5-2-4 2V4ZM5.5 2v10M10.5 4v10"/>'),
  move: icon('<path d="M8 1.5v13M1.5 8h13M6 3.5l2-2 2 2M6 12.5l2 2 2-2M3.5 6l-2 2 2 2M12.5 6l2 2-2 2"/>'),
  zoomTo: icon('<circle cx="7" cy="7" r="4.5"/><path d="m10.5 10.5 4 4"/>'),
  remove: icon('<path d="M2.5 4.5h11M6 4.5V2.5h4v2M4 4.5l.7 9h6.6l.7-9M6.7 7v4M9.3 7v4"/>'),
  opacity: icon('<circle cx="8" cy="8" r="6"/><path d="M8 2a6 6 0 0 1 0 12Z" fill="currentColor"/>'),
  lot: icon(
    '<path d="m3 4.5 9-1.5 1.5 8L5 13 3 4.5Z"/><g fill="currentColor" stroke="none"><circle cx="3" cy="4.5" r="1.6"/><circle cx="12" cy="3" r="1.6"/><circle cx="13.5" cy="11" r="1.6"/><circle cx="5" cy="13" r="1.6"/></g>',
  ),
  more: icon(
    '<g fill="currentColor" stroke="none"><circle cx="3" cy="8" r="1.4"/><circle cx="8" cy="8" r="1.4"/><circle cx="13" cy="8" r="1.4"/></g>',
  ),
  close: icon('<path d="m4 4 8 8M12 4l-8 8"/>'),
} as const;
