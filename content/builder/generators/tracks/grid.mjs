// Defines where the starting grid of a race is.

export const finishToStart = 87.5; // metres from the finish line to the grid's front row, in driving direction

// Returns the index of the centre line's sample at the front row of the grid. `source.start` is the place of the finish line.
export const gridIndex = (line, source) => line.index(source.start) + Math.round(finishToStart / line.step);
