// Who walks about. `size` is that of 1.75 m; tops: tshirt, striped, shirt, tank, hoodie, jacket, suit, sweater.
const [pale, fair, tan, olive, brown, deep] = ['#F3CFB3', '#EBBE98', '#D9A178', '#BF8457', '#8F5A39', '#5E3A28'];
const [black, chestnut, blond, ginger, grey] = ['#26202A', '#5B3726', '#E3B65B', '#B9542A', '#B5B3BC'];

const man = (size, skin, hair, top, bottom, shoes, more = {}) => ({ isWoman: false, size, skin, hair, top, bottom, shoes, ...more });
const woman = (...look) => ({ ...man(...look), isWoman: true });
const hair = (style, colour) => ({ style, colour });
const wears = (kind, colour, second) => ({ kind, colour, second });

// The first three are dressed for the beach: they are the first to get a place there.
export const looks = [
  man(1.05, deep, hair('shaved', black), wears('tank', '#F4EFE6'), wears('shorts', '#E8443A'), '#1CC8B7'),
  woman(0.95, tan, hair('long', black), wears('tank', '#FFC93C'), wears('shorts', '#3B5C94'), '#E9408A', { glasses: true }),
  man(1.01, fair, hair('curly', ginger), wears('shirt', '#3E9C7A'), wears('shorts', '#D8B98A'), '#8A5A3A', { beard: true }),
  woman(0.97, pale, hair('tail', ginger), wears('striped', '#F4EFE6', '#3F6FD9'), wears('skirt', '#E9583A'), '#F4EFE6'),
  man(1.02, olive, hair('short', black), wears('suit', '#2F3452', '#C2343C'), wears('trousers', '#2F3452'), '#26202A', { glasses: true }),
  woman(0.94, deep, hair('curly', black), wears('tshirt', '#1CC8B7'), wears('trousers', '#F2E7D5'), '#FFC93C'),
  man(0.98, pale, hair('short', blond), wears('hoodie', '#7A5BE0'), wears('shorts', '#3C3F55'), '#F4EFE6', { hat: wears('cap', '#E8443A') }),
  woman(0.98, fair, hair('bob', chestnut), wears('dress', '#E9408A'), wears('dress', '#E9408A'), '#F4EFE6', { hat: wears('straw', '#E9C983') }),
  man(1.0, tan, hair('short', grey), wears('shirt', '#8FC7E8'), wears('trousers', '#B59A72'), '#6B4630', { beard: true }),
  woman(0.96, olive, hair('bun', black), wears('sweater', '#F08A3C'), wears('trousers', '#2E3A5C'), '#F4EFE6'),
  man(1.03, fair, hair('short', chestnut), wears('tshirt', '#E8443A'), wears('trousers', '#33496F'), '#F4EFE6'),
  woman(0.93, pale, hair('long', blond), wears('jacket', '#3F6FD9', '#F7D9E3'), wears('trousers', '#E8E2D8'), '#E9408A'),
  man(0.99, brown, hair('short', black), wears('striped', '#FFC93C', '#2B2A38'), wears('trousers', '#4A5B46'), '#2B2A38', { hat: wears('beanie', '#C2343C') }),
  woman(0.97, fair, hair('tail', black), wears('tank', '#7A5BE0'), wears('trousers', '#26273A'), '#FF8A3D'),
  man(1.0, brown, hair('curly', black), wears('jacket', '#2C7F74', '#F4EFE6'), wears('trousers', '#2B2A38'), '#C7502E'),
  woman(0.95, brown, hair('bun', black), wears('dress', '#FFC93C'), wears('dress', '#FFC93C'), '#E8443A', { glasses: true }),
  man(1.04, tan, hair('short', black), wears('sweater', '#C2343C'), wears('trousers', '#3C4A6E'), '#F4EFE6'),
  woman(0.96, tan, hair('bob', black), wears('shirt', '#F7F2EA'), wears('skirt', '#2C7F74'), '#26202A'),
  man(0.97, olive, hair('none'), wears('tshirt', '#3F6FD9'), wears('trousers', '#8A8FA6'), '#2B2A38', { beard: false, glasses: true }),
  woman(0.98, pale, hair('short', grey), wears('hoodie', '#5FB3A3'), wears('trousers', '#5A4A78'), '#F4EFE6'),
];
