// Cars on loan. Every registered player can borrow a car for a week. A player who earns enough with it can keep it.
import { selectedCarOf } from '../accounts.mjs';
import { dayLength } from '../days.mjs';
import { sendMessage } from '../inbox.mjs';
import { carStatus } from './offers.mjs';

const loanDays = 7;
const earningsTarget = 30_000; // ZC that the player has to earn with the car to keep it
const earlierEarningsTarget = 1500; // for loans that began in an earlier version
const extension = { ut: 300, days: loanDays }; // the client's StatsActionExtends

const secondsNow = () => Math.floor(Date.now() / 1000);

const earningsTargetOf = ({ stats }) => stats.loan_ut || earlierEarningsTarget;
const hasEarnedEnough = (car) => car.stats.t_e >= earningsTargetOf(car);

// Returns the members of a car whose loan begins now. `loanEnds` is in seconds.
export const membersForNewLoan = () => ({
  unit_status: carStatus.onLoan,
  loanEnds: secondsNow() + loanDays * dayLength,
  stats: { loan_ut: earningsTarget },
});

// Extends the loan. If it has already ended, the extension begins now.
export function extendLoan(car) {
  const extensionStart = Math.max(car.loanEnds, secondsNow());
  car.loanEnds = extensionStart + extension.days * dayLength;
}

// True if the loan has ended. A car that the player has earned stays until they take it over.
export function isLoanOver(car) {
  const isOnLoan = car.unit_status === carStatus.onLoan;
  return isOnLoan && car.loanEnds <= secondsNow() && !hasEarnedEnough(car);
}

// Updates what the client shows about the loan.
export function updateLoanStats(car) {
  const { stats } = car;
  const target = earningsTargetOf(car);
  const canKeep = hasEarnedEnough(car);
  // When its countdown ends, the client opens the garage again, and `returnCarsOnLoan` takes the car back. Send at least one
  // second, because the client starts no countdown at 0.
  const minSeconds = canKeep ? 0 : 1;
  const secondsLeft = Math.max(minSeconds, car.loanEnds - secondsNow());
  const isLastDay = secondsLeft > 0 && secondsLeft <= dayLength; // the client counts down the seconds
  Object.assign(stats, {
    p_p: Math.min(stats.t_e, target),
    p_d: `${stats.t_e} / ${target} ZC`,
    loan_ut: target,
    i_d: isLastDay ? 'N' : 'Y',
    r_time: isLastDay ? secondsLeft : Math.ceil(secondsLeft / dayLength),
    action: { type: canKeep ? 1 : 2, btn_txt: canKeep ? 'OWN IT' : 'EXTEND', extend: extension },
  });
}

// Takes back the cars whose loan has ended, and informs the player. The cars are stored in `goneBack`, because the player
// may buy them later. If they were taken back too early because the clock was wrong, the player gets them again.
export function returnCarsOnLoan(account) {
  const { cars, goneBack: returnedEarlier = [] } = account;
  const carsToReturn = cars.filter(isLoanOver);
  const returnedTooEarly = returnedEarlier.filter((car) => !isLoanOver(car));
  if (carsToReturn.length === 0 && returnedTooEarly.length === 0) return;

  account.cars = [...without(carsToReturn, cars), ...returnedTooEarly];
  account.goneBack = [...without(returnedTooEarly, returnedEarlier), ...carsToReturn];
  if (!selectedCarOf(account)) selectPreviousCar(account);
  for (const car of carsToReturn) sendReturnMessage(account, car);
}
const without = (removedCars, cars) => cars.filter((car) => !removedCars.includes(car));

function selectPreviousCar(account) {
  const previousIds = Object.values(account.lastCars ?? {});
  const previousCar = account.cars.find(({ unit_id: id }) => previousIds.includes(id));
  const car = previousCar ?? account.cars[0];
  account.selectedCar = car.unit_id;
}

function sendReturnMessage(account, { car_name: name }) {
  sendMessage(account, {
    title: `${name} has been returned`,
    subtitle: 'Your loan has ended',
    desc: `Your loan of ${name} has ended. You can still buy it for QP, upgrades and all: go to the garage and tap MARKET.`,
    action: { type: 'GN', btn_txt: 'GARAGE', data: { v: 'GRG' } },
  });
}
