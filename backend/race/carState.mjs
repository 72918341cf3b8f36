// The state of a car, as clients send it several times per second: position, speed and progress. The server forwards it
// to the other clients as one line of text.

const number = '-?\\d{1,8}';
const vector = `${number},${number},${number}`;
const decimal = '-?\\d+(\\.\\d+)?([eE][-+]?\\d{1,2})?';
const recordFormat = new RegExp(`^\\d{1,3}\\|${vector}\\|${vector}(\\|${number}){6}(\\|${decimal})?$`);

const vectorFromThousandths = (text) => text.split(',').map((value) => value / 1000);

// Returns { jo, position, rotation, speed, trackPoint, ping, lap, distance } in metres, degrees, km/h and milliseconds.
// Returns undefined if the record is malformed. `jo` is the racer's join order.
export function parseCarState(record) {
  if (typeof record !== 'string' || !recordFormat.test(record)) return undefined;
  const [jo, position, rotation, speed, trackPoint, , ping, lap, , distance] = record.split('|');
  return {
    jo: Number(jo),
    position: vectorFromThousandths(position),
    rotation: vectorFromThousandths(rotation),
    speed: Number(speed),
    trackPoint: Number(trackPoint),
    ping: Math.max(0, Number(ping)),
    lap: Number(lap),
    distance: distance === undefined ? undefined : distance / 1000,
  };
}

const vectorToThousandths = (vector) => vector.map((value) => Math.trunc(value * 1000)).join(',');

// Returns the record of a car's state. `distance` is left out in eliminations.
export function formatCarState({ jo, position, rotation, speed, trackPoint, checkPoint, ping, lap, hasFinished, distance }) {
  const fields = [
    jo,
    vectorToThousandths(position),
    vectorToThousandths(rotation),
    Math.trunc(speed),
    trackPoint,
    checkPoint,
    ping,
    lap,
    hasFinished ? 1 : 0,
  ];
  if (distance !== undefined) fields.push(Math.round(distance * 10_000) / 10);
  return fields.join('|');
}

// Returns the record for a racer who returns to the race. Unlike the other records, it is in metres and degrees.
export const formatCarStateToResume = ({ jo, position, rotation, speed, trackPoint }) =>
  [jo, position.join(','), rotation.join(','), speed, trackPoint, trackPoint].join('|');
