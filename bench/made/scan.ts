/** A PDF as a registry's scanner makes it: each page is one grey JPEG, a letter at 300 dpi or as large as it is said. */
export async function madeUpScan(pages: number, width = 2550, height = 3300): Promise<Blob> {
  const picture = await jpegOf(width, height);
  // Objects 1 and 2 are the catalog and the page tree. Each page then takes three numbers in a
  // row, for page, content and image: 3, 4, 5 for the first and 6, 7, 8 for the next.
  const kids = Array.from({ length: pages }, (_, page) => `${3 + 3 * page} 0 R`).join(" ");
  const parts: BlobPart[] = ["%PDF-1.4\n"];
  const starts: number[] = [];
  const put = (head: string, stream?: Blob | string) => {
    // The offset is taken before the object is added, and the object's number is the count of
    // offsets so far, so objects must be put in the very order in which the references number
    // them.
    starts.push(new Blob(parts).size);
    parts.push(
      `${starts.length} 0 obj\n${head}`,
      ...(stream ? ["\nstream\n", stream, "\nendstream"] : []),
      "\nendobj\n",
    );
  };
  put("<< /Type /Catalog /Pages 2 0 R >>");
  put(`<< /Type /Pages /Kids [${kids}] /Count ${pages} >>`);
  // Pixels at 300 to the inch become points at 72: 2550 by 3300 gives 612 by 792.
  const [across, up] = [(width * 72) / 300, (height * 72) / 300];
  const content = `${across} 0 0 ${up} 0 0 cm /I Do`;
  const image = `/Type /XObject /Subtype /Image /Width ${width} /Height ${height} /ColorSpace /DeviceRGB`;
  for (let page = 0; page < pages; page++) {
    const at = 3 + 3 * page;
    const looks = `/MediaBox [0 0 ${across} ${up}] /Resources << /XObject << /I ${at + 2} 0 R >> >>`;
    put(`<< /Type /Page /Parent 2 0 R ${looks} /Contents ${at + 1} 0 R >>`);
    put(`<< /Length ${content.length} >>`, content);
    put(`<< ${image} /BitsPerComponent 8 /Filter /DCTDecode /Length ${picture.size} >>`, picture);
  }
  // Each entry must fill exactly 20 bytes, since readers find an entry by multiplying; hence the
  // padding and the blank before the line break.
  const places = starts.map((start) => `${String(start).padStart(10, "0")} 00000 n \n`).join("");
  // One more than the objects, for entry 0, the head of the free list.
  const count = starts.length + 1;
  const table = `xref\n0 ${count}\n0000000000 65535 f \n${places}trailer\n<< /Size ${count} /Root 1 0 R >>\n`;
  // The table is not among the parts, so their size is the offset at which xref begins.
  return new Blob([...parts, table, `startxref\n${new Blob(parts).size}\n%%EOF`], { type: "application/pdf" });
}

async function jpegOf(width: number, height: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  const paper = canvas.getContext("2d")!;
  paper.fillStyle = "#eee";
  paper.fillRect(0, 0, width, height);
  paper.fillStyle = "#222";
  paper.font = "40px serif";
  for (let y = 200; y < height - 200; y += 58) {
    paper.fillText(
      "thence north 42 degrees east by land now or formerly of Howe 120.5 feet to a corner ".repeat(4),
      250,
      y,
    );
  }
  return canvas.convertToBlob({ type: "image/jpeg", quality: 0.8 });
}
