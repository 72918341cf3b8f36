// Colours that many parts of a car share. A colour is multiplied with that of the part's material.
export const white = [1, 1, 1];
export const bluishGrey = (brightness) => [brightness, brightness, brightness * 1.06];
