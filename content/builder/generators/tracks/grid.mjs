// Where a race begins.
export const finishToStart = 87.5;  // m: the grid stands as far past the finish line, which it fires its poppers at

export const gridOf = (source, line) => line.index(source.start) + Math.round(finishToStart / line.step);
