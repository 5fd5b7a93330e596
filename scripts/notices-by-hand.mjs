// The notices that no package brings along: licences that it names but doesn't hold, and where the data come from.

const mit = (holder) => `The MIT License

Copyright (c) ${holder}

Permission is hereby granted, free of charge, to any person obtaining a copy of this software and associated
documentation files (the "Software"), to deal in the Software without restriction, including without limitation the
rights to use, copy, modify, merge, publish, distribute, sublicense, and/or sell copies of the Software, and to permit
persons to whom the Software is furnished to do so, subject to the following conditions:

The above copyright notice and this permission notice shall be included in all copies or substantial portions of the
Software.

THE SOFTWARE IS PROVIDED "AS IS", WITHOUT WARRANTY OF ANY KIND, EXPRESS OR IMPLIED, INCLUDING BUT NOT LIMITED TO THE
WARRANTIES OF MERCHANTABILITY, FITNESS FOR A PARTICULAR PURPOSE AND NONINFRINGEMENT. IN NO EVENT SHALL THE AUTHORS OR
COPYRIGHT HOLDERS BE LIABLE FOR ANY CLAIM, DAMAGES OR OTHER LIABILITY, WHETHER IN AN ACTION OF CONTRACT, TORT OR
OTHERWISE, ARISING FROM, OUT OF OR IN CONNECTION WITH THE SOFTWARE OR THE USE OR OTHER DEALINGS IN THE SOFTWARE.`;

const isc = (holder) => `ISC License

Copyright (c) ${holder}

Permission to use, copy, modify, and/or distribute this software for any purpose with or without fee is hereby granted,
provided that the above copyright notice and this permission notice appear in all copies.

THE SOFTWARE IS PROVIDED "AS IS" AND THE AUTHOR DISCLAIMS ALL WARRANTIES WITH REGARD TO THIS SOFTWARE INCLUDING ALL
IMPLIED WARRANTIES OF MERCHANTABILITY AND FITNESS. IN NO EVENT SHALL THE AUTHOR BE LIABLE FOR ANY SPECIAL, DIRECT,
INDIRECT, OR CONSEQUENTIAL DAMAGES OR ANY DAMAGES WHATSOEVER RESULTING FROM LOSS OF USE, DATA OR PROFITS, WHETHER IN AN
ACTION OF CONTRACT, NEGLIGENCE OR OTHER TORTIOUS ACTION, ARISING OUT OF OR IN CONNECTION WITH THE USE OR PERFORMANCE OF
THIS SOFTWARE.`;

/** By package, what goes below the licences that lie in its folder. */
export const BY_HAND = {
  "guid-typescript": [isc("Nicolas (NicolasDeveloper)")],
  "lazy-val": [mit("Vladimir Krivosheev")],
  "onnxruntime-common": [mit("Microsoft Corporation")],
  "onnxruntime-web": [
    mit("Microsoft Corporation"),
    "What it is built with, and the terms of that: ThirdPartyNotices.txt in its source.",
  ],
  "pdfjs-dist": [
    "Inside it is core-js (https://github.com/zloirock/core-js), which helps older browsers along.",
    mit("2013-2025 Denis Pushkarev (zloirock.ru), 2025-2026 CoreJS Company (core-js.io)"),
  ],
  electron: [
    "The platform of the desktop app. It holds Chromium, Node.js and FFmpeg, whose licences are in LICENSES.chromium.html, beside the app or with this version of Electron in its source's releases.",
  ],
};

/** Files that begin with terms of their own, which the build takes off. */
export const IN_CODE = { "@novnc/novnc": ["core/crypto/des.js"] };

export const DATA = `Data
----

Coordinate systems: the EPSG Geodetic Parameter Dataset 11.022, owned by the International Association of Oil & Gas
Producers (IOGP), under its terms of use (https://epsg.org/terms-of-use.html), as PROJ 9.5.1 carries it
(https://proj.org, under the MIT license below). Corvane states every system in meters.

Shifts from NAD27 to NAD83(1986): NADCON5, by the US National Geodetic Survey. Public domain.

Magnetic declination: gufm1, by A. Jackson, A. R. T. Jonkers and M. R. Walker, used with its author's permission; and
IGRF-14, by IAGA Working Group V-MOD (https://doi.org/10.5281/zenodo.14012302).

The land's outline on the globe: Natural Earth (https://www.naturalearthdata.com). Public domain.

PROJ: ${mit("Frank Warmerdam, Even Rouault and the other authors of PROJ")}`;
