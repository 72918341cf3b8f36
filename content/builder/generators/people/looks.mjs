// The people who walk beside the tracks. Number N of this list becomes people/person_N.json.
//
//   size    1 is a person of 1.75 metres
//   skin, shoes, colour    "#RRGGBB"
//   hair    style: short, long, bob, curly, shaved, tail, bun or none
//   top     kind: tshirt, striped, shirt, tank, hoodie, jacket, suit, sweater or dress
//           second: colour of the stripes, of the shirt below a jacket, or of the tie of a suit
//   bottom  kind: trousers, shorts, skirt or dress
//   hat     kind: cap, straw, beanie or helmet
// The riders of motorbikes, in traffic/bikes.mjs, also have `gloves` and `isRider`.
// To see all of them, start ./play --scene scenes/people.json.

const skins = { pale: '#F3CFB3', fair: '#EBBE98', tan: '#D9A178', olive: '#BF8457', brown: '#8F5A39', deep: '#5E3A28' };
const hairColours = { black: '#26202A', chestnut: '#5B3726', blond: '#E3B65B', ginger: '#B9542A', grey: '#B5B3BC' };

// The first three are dressed for the beach, because the game places the first people there.
export const looks = [
  {
    isWoman: false, size: 1.05, skin: skins.deep, hair: { style: 'shaved', colour: hairColours.black },
    top: { kind: 'tank', colour: '#F4EFE6' }, bottom: { kind: 'shorts', colour: '#E8443A' }, shoes: '#1CC8B7',
  },
  {
    isWoman: true, size: 0.95, skin: skins.tan, hair: { style: 'long', colour: hairColours.black }, glasses: true,
    top: { kind: 'tank', colour: '#FFC93C' }, bottom: { kind: 'shorts', colour: '#3B5C94' }, shoes: '#E9408A',
  },
  {
    isWoman: false, size: 1.01, skin: skins.fair, hair: { style: 'curly', colour: hairColours.ginger }, beard: true,
    top: { kind: 'shirt', colour: '#3E9C7A' }, bottom: { kind: 'shorts', colour: '#D8B98A' }, shoes: '#8A5A3A',
  },
  {
    isWoman: true, size: 0.97, skin: skins.pale, hair: { style: 'tail', colour: hairColours.ginger },
    top: { kind: 'striped', colour: '#F4EFE6', second: '#3F6FD9' }, bottom: { kind: 'skirt', colour: '#E9583A' }, shoes: '#F4EFE6',
  },
  {
    isWoman: false, size: 1.02, skin: skins.olive, hair: { style: 'short', colour: hairColours.black }, glasses: true,
    top: { kind: 'suit', colour: '#2F3452', second: '#C2343C' }, bottom: { kind: 'trousers', colour: '#2F3452' }, shoes: '#26202A',
  },
  {
    isWoman: true, size: 0.94, skin: skins.deep, hair: { style: 'curly', colour: hairColours.black },
    top: { kind: 'tshirt', colour: '#1CC8B7' }, bottom: { kind: 'trousers', colour: '#F2E7D5' }, shoes: '#FFC93C',
  },
  {
    isWoman: false, size: 0.98, skin: skins.pale, hair: { style: 'short', colour: hairColours.blond }, hat: { kind: 'cap', colour: '#E8443A' },
    top: { kind: 'hoodie', colour: '#7A5BE0' }, bottom: { kind: 'shorts', colour: '#3C3F55' }, shoes: '#F4EFE6',
  },
  {
    isWoman: true, size: 0.98, skin: skins.fair, hair: { style: 'bob', colour: hairColours.chestnut }, hat: { kind: 'straw', colour: '#E9C983' },
    top: { kind: 'dress', colour: '#E9408A' }, bottom: { kind: 'dress', colour: '#E9408A' }, shoes: '#F4EFE6',
  },
  {
    isWoman: false, size: 1, skin: skins.tan, hair: { style: 'short', colour: hairColours.grey }, beard: true,
    top: { kind: 'shirt', colour: '#8FC7E8' }, bottom: { kind: 'trousers', colour: '#B59A72' }, shoes: '#6B4630',
  },
  {
    isWoman: true, size: 0.96, skin: skins.olive, hair: { style: 'bun', colour: hairColours.black },
    top: { kind: 'sweater', colour: '#F08A3C' }, bottom: { kind: 'trousers', colour: '#2E3A5C' }, shoes: '#F4EFE6',
  },
  {
    isWoman: false, size: 1.03, skin: skins.fair, hair: { style: 'short', colour: hairColours.chestnut },
    top: { kind: 'tshirt', colour: '#E8443A' }, bottom: { kind: 'trousers', colour: '#33496F' }, shoes: '#F4EFE6',
  },
  {
    isWoman: true, size: 0.93, skin: skins.pale, hair: { style: 'long', colour: hairColours.blond },
    top: { kind: 'jacket', colour: '#3F6FD9', second: '#F7D9E3' }, bottom: { kind: 'trousers', colour: '#E8E2D8' }, shoes: '#E9408A',
  },
  {
    isWoman: false, size: 0.99, skin: skins.brown, hair: { style: 'short', colour: hairColours.black }, hat: { kind: 'beanie', colour: '#C2343C' },
    top: { kind: 'striped', colour: '#FFC93C', second: '#2B2A38' }, bottom: { kind: 'trousers', colour: '#4A5B46' }, shoes: '#2B2A38',
  },
  {
    isWoman: true, size: 0.97, skin: skins.fair, hair: { style: 'tail', colour: hairColours.black },
    top: { kind: 'tank', colour: '#7A5BE0' }, bottom: { kind: 'trousers', colour: '#26273A' }, shoes: '#FF8A3D',
  },
  {
    isWoman: false, size: 1, skin: skins.brown, hair: { style: 'curly', colour: hairColours.black },
    top: { kind: 'jacket', colour: '#2C7F74', second: '#F4EFE6' }, bottom: { kind: 'trousers', colour: '#2B2A38' }, shoes: '#C7502E',
  },
  {
    isWoman: true, size: 0.95, skin: skins.brown, hair: { style: 'bun', colour: hairColours.black }, glasses: true,
    top: { kind: 'dress', colour: '#FFC93C' }, bottom: { kind: 'dress', colour: '#FFC93C' }, shoes: '#E8443A',
  },
  {
    isWoman: false, size: 1.04, skin: skins.tan, hair: { style: 'short', colour: hairColours.black },
    top: { kind: 'sweater', colour: '#C2343C' }, bottom: { kind: 'trousers', colour: '#3C4A6E' }, shoes: '#F4EFE6',
  },
  {
    isWoman: true, size: 0.96, skin: skins.tan, hair: { style: 'bob', colour: hairColours.black },
    top: { kind: 'shirt', colour: '#F7F2EA' }, bottom: { kind: 'skirt', colour: '#2C7F74' }, shoes: '#26202A',
  },
  {
    isWoman: false, size: 0.97, skin: skins.olive, hair: { style: 'none' }, glasses: true,
    top: { kind: 'tshirt', colour: '#3F6FD9' }, bottom: { kind: 'trousers', colour: '#8A8FA6' }, shoes: '#2B2A38',
  },
  {
    isWoman: true, size: 0.98, skin: skins.pale, hair: { style: 'short', colour: hairColours.grey },
    top: { kind: 'hoodie', colour: '#5FB3A3' }, bottom: { kind: 'trousers', colour: '#5A4A78' }, shoes: '#F4EFE6',
  },
];
