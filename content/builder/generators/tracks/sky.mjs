// Places what is in the air over a track: jet, blimp, balloon, fireworks, storms and search lights.
//
// Everything keeps clear of buildings and props. Positions are [x, y, z] in metres, headings are degrees clockwise from +z.
import { add, Random, scale } from '../../lib/vector.mjs';
import { finishToStart, gridIndex } from './grid.mjs';
import { JetPathFinder } from './jetPath.mjs';
import { trackPointCount } from './raceLayout.mjs';
import { Skyline } from './skyline.mjs';
import { areaAround } from './trackMeshes.mjs';
import { headingOf, roundToThousandths } from './units.mjs';

const eyeHeight = 3; // metres from the road to the player's camera

// Blimp and balloon start to fly when the player reaches one of these track points. Each track has two flights, and the game chooses
// one of them for a race. FlyingVehicleController has the same numbers: if they change there, they have to change here, too.
const flightTriggers = {
  CITY: [
    [{ blimp: 14, balloon: 4 }, { blimp: 20, balloon: 68 }],
    [{ blimp: 24, balloon: 16 }, { blimp: 70, balloon: 38 }],
    [{ blimp: 43, balloon: 95 }, { blimp: 120, balloon: 63 }],
    [{ blimp: 13, balloon: 42 }, { blimp: 88, balloon: 58 }],
  ],
  DESERT: [
    [{ blimp: 40, balloon: 15 }, { blimp: 80, balloon: 0 }],
    [{ blimp: 0, balloon: 62 }, { blimp: 2, balloon: 40 }],
    [{ blimp: 0, balloon: 75 }, { blimp: 54, balloon: 104 }],
  ],
};
const triggersOfNewTracks = [{ blimp: 10, balloon: 20 }, { blimp: 40, balloon: 60 }]; // for tracks that aren't listed yet

// How far each vehicle flies to the player's right (negative: to the left) and upwards, and the room that it needs, in metres
const blimpFlight = { toRight: 150, climb: 0, radius: 24, clearance: 14 };
const balloonFlight = { toRight: -90, climb: 20, radius: 12, clearance: 8 };
const viewChecks = Array.from({ length: 20 }, (_, i) => (i + 1) / 22); // points of the line of sight, see Skyline.hides()

const atHeight = ([x, , z], height) => [x, height, z];

// Returns the item with the lowest `cost`.
const cheapest = (items) => items.reduce((best, item) => (item.cost < best.cost ? item : best));

export class Sky {
  // `sourceFile` is the path of the file with the track's source. `meshes` are all visible meshes of the track by their names.
  constructor({ line, source, sourceFile, meshes }) {
    this.line = line;
    this.sourceFile = sourceFile;
    this.source = source;
    this.random = new Random(`${source.seed} sky`);
    this.finish = line.index(source.start);
    const isObstacle = ([name]) => !/^(water|lights|night)/.test(name);
    const obstacles = [...meshes].filter(isObstacle).map(([, mesh]) => mesh);
    const { west, east, south, north } = areaAround(line, 700); // nothing flies further away from the road
    this.skyline = new Skyline(obstacles, (x, z) => x > west && x < east && z > south && z < north);
  }

  // Returns the sample of the line after a share of the lap, from 0 to 1.
  #sampleAfter(shareOfLap) {
    return this.line.sample(this.finish + Math.round(shareOfLap * this.line.count));
  }

  // ---- Paths of jet, blimp and balloon ----

  writeFlightPaths(write) {
    const { map, number } = this.source.race;
    const triggers = flightTriggers[map][number - 1] ?? triggersOfNewTracks;
    const blimpPaths = triggers.map(({ blimp }) => this.#findPathAcrossView(blimp, blimpFlight));
    const balloonPaths = triggers.map(({ balloon }) => this.#findPathAcrossView(balloon, balloonFlight));

    const blimpSlots = slotsNode(blimpPaths, {
      componentType: 'BlimpSlotReference', startField: 'blimpStartPos', endField: 'blimpEndPos',
    });
    const balloonSlots = slotsNode(balloonPaths, {
      componentType: 'AirBallonSlotReference', startField: 'airBallonStartPos', endField: 'airBallonEndPos',
    });

    const writeTemplate = (file, template) => write(`resources/DynamicObjects/${map}/${file}_${number}.json`, JSON.stringify(template));
    writeTemplate('JetReference/JetReferenceTrack', this.#jetPathNode());
    writeTemplate('BlimpReference/BlimpTrack', blimpSlots);
    writeTemplate('AirBallonReference/AirBallonTrack', balloonSlots);
  }

  #jetPathNode() {
    const { line, source, sourceFile, skyline } = this;
    const path = new JetPathFinder({ line, source, sourceFile, skyline, start: gridIndex(line, source) }).findPath();
    const points = path.map((position, i) => ({ name: `Point_${i}`, position: position.map(roundToThousandths) }));
    return { name: 'Path', children: points };
  }

  // Returns the sample of the line at which a player reaches a track point.
  #sampleAtTrackPoint(trackPoint) {
    const metresPastFinish = finishToStart + (trackPoint * (this.line.length - finishToStart)) / (trackPointCount(this.line) - 1);
    return this.line.sample(this.finish + Math.round(metresPastFinish / this.line.step));
  }

  // Finds a straight path that players see well from a track point. Returns { from, to, heading }.
  #findPathAcrossView(trackPoint, flight) {
    const nearest = 120; // metres from the player to the middle of the path
    const farthest = 330;
    const sample = this.#sampleAtTrackPoint(trackPoint);
    const candidates = [];
    for (let ahead = nearest; ahead <= farthest; ahead += 30)
      for (const aside of [0, -50, 50, -100, 100]) candidates.push(this.#ratedPath(sample, { ahead, aside }, flight));
    return cheapest(candidates);
  }

  // Returns a path whose middle is `ahead` metres in front of a sample and `aside` metres to its right.
  // Its `cost` is low if the path is near, not too high in the picture, and not hidden by buildings.
  #ratedPath(sample, { ahead, aside }, { toRight, climb, radius, clearance }) {
    const { at, forward, right } = sample;
    const minHeight = at[1] + 26;
    const middle = add(at, add(scale(forward, ahead), scale(right, aside)));
    const from = add(middle, scale(right, -toRight / 2));
    const to = add(middle, scale(right, toRight / 2));
    const startHeight = Math.max(this.skyline.heightBetween(from, to, radius) + clearance, minHeight);
    const middleHeight = startHeight + climb / 2;
    return {
      cost: this.#costOfView(sample, { ahead, aside }, atHeight(middle, middleHeight)),
      from: atHeight(from, startHeight),
      to: atHeight(to, startHeight + climb),
      heading: roundToThousandths(headingOf(right)),
    };
  }

  // Returns a low cost if players at a sample see a position well. It is `ahead` metres in front of them and `aside` metres to their right.
  #costOfView({ at }, { ahead, aside }, position) {
    const eye = add(at, [0, eyeHeight, 0]);
    const steepness = (position[1] - eye[1]) / Math.hypot(ahead, aside); // metres up per metre of distance
    const maxSteepness = 0.24; // above, the position is too high in the picture
    const costOfHeight = Math.max(0, steepness - maxSteepness) * 3;
    const costOfDistance = ahead / 500;
    const costOfSide = Math.abs(aside) / ahead / 4;
    const costOfHiding = this.skyline.hides(eye, position, viewChecks) ? 1 : 0;
    return costOfHeight + costOfDistance + costOfSide + costOfHiding;
  }

  // ---- Effects ----

  // Returns the nodes for the race: fireworks in the city, storms in the desert.
  effectNodes() {
    return [this.source.race.map === 'CITY' ? this.#fireworksNode() : this.#desertWeatherNode()];
  }

  #fireworksNode() {
    const positionCount = 6;
    const metresAhead = 190; // of the cars, so that players have the fireworks in view
    const minHeight = 20; // metres above the road
    const children = [];
    for (let i = 0; i < positionCount; i += 1) {
      const samplesAfterFinish = Math.round(((i + 0.6) * this.line.count) / positionCount);
      const sample = this.line.sample(this.finish + samplesAfterFinish);
      const position = add(sample.at, scale(sample.forward, metresAhead));
      const height = Math.max(this.skyline.heightAround(position, 30), sample.at[1] + minHeight);
      children.push({ name: `Place_${i}`, position: atHeight(position, height).map(roundToThousandths) });
    }
    return {
      name: 'Fireworks',
      components: [{ type: 'CityVFX', fireWorks: children.map(({ name }) => name), fireWorksObj: 'tracks/effects/Fireworks.json' }],
      children,
    };
  }

  // Returns positions for a sandstorm on the road and for a tornado beside it. Each of them appears in about half of the races.
  #desertWeatherNode() {
    const { number } = this.source.race;
    const storms = [0.2, 0.45, 0.7, 0.9].map((shareOfLap, i) => {
      const { at, right } = this.#sampleAfter(shareOfLap);
      return { name: `Storm_${i}`, position: at.map(roundToThousandths), rotation: [0, roundToThousandths(headingOf(right)), 0] };
    });
    const tornado = { name: 'Tornado', position: this.#findOpenGround().map(roundToThousandths) };
    const hasStorms = number <= 3; // the component has fields for three tracks only
    return {
      name: 'Weather',
      children: [...storms, tornado],
      components: [{
        type: 'DesertVfx',
        SandStorm: 'tracks/effects/SandStorm.json',
        Tornado: 'tracks/effects/Tornado.json',
        // How the tornado moves around its position, see DesertVfx.h
        amplitudeX: 16,
        amplitudeY: 9,
        omegaX: 0.31,
        omegaZ: 0.47,
        ...(hasStorms && { [`t${number}SandStorm`]: storms.map(({ name }) => name), [`t${number}Tornado`]: tornado.name }),
      }],
    };
  }

  // Returns the position for the tornado: ahead of the cars somewhere on the lap, where the ground is emptiest.
  #findOpenGround() {
    const candidates = [];
    for (let i = 0; i < this.line.count; i += 6) {
      const { at, forward, right } = this.line.sample(i);
      for (const side of [-1, 1]) {
        const position = add(at, add(scale(forward, 150), scale(right, side * 40)));
        const { sample: nearestSample, distance } = this.line.nearest(position);
        const [, roadHeight] = nearestSample.at;
        const obstacleHeight = this.skyline.heightAround(position, 30) - roadHeight;
        const missingDistance = Math.max(0, 60 - distance); // from the road
        candidates.push({ cost: obstacleHeight + missingDistance, position: atHeight(position, roadHeight - 1) });
      }
    }
    return cheapest(candidates).position;
  }

  // ---- Search lights ----

  // Returns the search lights of a city. They stand on the ground ahead of the cars.
  searchLightNodes() {
    if (this.source.race.map !== 'CITY') return [];
    const lampHeight = 1; // metres from the ground to the middle of the lamp
    return [0.15, 0.4, 0.65, 0.88].map((shareOfLap, i) => {
      const sample = this.#sampleAfter(shareOfLap);
      const [x, y, z] = this.#positionAwayFromRoads(sample);
      const pitch = this.random.between(-150, -130); // at the start; the light then swings over the top, by 100 degrees
      return {
        name: `SearchLight_${i}`,
        template: 'tracks/searchLight.json',
        position: [x, this.skyline.heightAround([x, y, z]) + lampHeight, z].map(roundToThousandths),
        rotation: [pitch, headingOf(sample.right), 0].map(roundToThousandths),
      };
    });
  }

  // Returns a position ahead of a sample, on open ground. It is so far from every part of the road that nobody drives through the light.
  #positionAwayFromRoads({ at, forward, right }) {
    const minDistance = 40; // metres
    for (let ahead = 230; ahead > 0; ahead -= 30)
      for (const aside of [0, 60, -60, 120, -120]) {
        const position = add(at, add(scale(forward, ahead), scale(right, aside)));
        if (this.line.nearest(position).distance > minDistance && this.#isOpenGround(position)) return position;
      }
    throw new Error('no place is free for a search light');
  }

  // Returns true if a position is on land, and no building, crane or the like is within a few metres.
  #isOpenGround(position) {
    const maxRise = 2; // metres
    const offsets = [[0, 0, 0], [6, 0, 0], [-6, 0, 0], [0, 0, 6], [0, 0, -6]];
    const heights = offsets.map((offset) => this.skyline.heightAround(add(position, offset)));
    const lowest = Math.min(...heights); // 0 in water
    return lowest > 0 && Math.max(...heights) - lowest < maxRise;
  }
}

// Returns a node with the start and end points of paths. Its component lists their names in the fields `startField` and `endField`.
function slotsNode(paths, { componentType, startField, endField }) {
  const startNames = paths.map((_, i) => `Start_${i}`);
  const endNames = paths.map((_, i) => `End_${i}`);
  return {
    name: 'Slots',
    components: [{ type: componentType, [startField]: startNames, [endField]: endNames }],
    children: paths.flatMap(({ from, to, heading }, i) => [
      { name: startNames[i], position: from.map(roundToThousandths), rotation: [0, heading, 0] },
      { name: endNames[i], position: to.map(roundToThousandths), rotation: [0, heading, 0] },
    ]),
  };
}
