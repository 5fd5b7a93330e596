/** The build puts the file beside the page and answers its address. */
declare module "*?url" {
  const address: string;
  export default address;
}

/** The file's text, in the code. */
declare module "*?raw" {
  const text: string;
  export default text;
}
