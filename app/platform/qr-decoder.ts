/** A phone's camera library brings its own decoder. */
export function prepareDecoder() {}
