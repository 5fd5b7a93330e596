/** Puts a value among those gathered under its key. */
export function addTo<Key, Value>(groups: Map<Key, Value[]>, key: Key, value: Value): void {
  const group = groups.get(key);
  if (group) group.push(value);
  else groups.set(key, [value]);
}

/** Works out each answer once, for as long as the function is kept. One that is kept for ever forgets them all past `most`. */
export function remembered<Key, Value>(workOut: (key: Key) => Value, most = Infinity): (key: Key) => Value {
  const known = new Map<Key, Value>();
  return (key) => {
    if (known.has(key)) return known.get(key) as Value;
    const value = workOut(key);
    if (known.size >= most) known.clear();
    known.set(key, value);
    return value;
  };
}
