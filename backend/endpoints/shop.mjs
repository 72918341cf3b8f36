// The shop: what it shows, and buying its products.
import { forPlayer } from '../accounts.mjs';
import { drawBlueprint, openCrate } from '../crates.mjs';
import { daysOfAd, secondsToMidnight } from '../days.mjs';
import { isAddOn, sellAddOn } from '../garage/addons.mjs';
import { once, sell } from '../once.mjs';
import { canPay, earn, numberOf, pay } from '../purse.mjs';
import { isLocked, isSoldOut, note, products, sections } from '../store.mjs';
import { rewardWatched, whenWatched } from '../watched.mjs';

const leastExchange = 10_000; // QP per exchange
const creators = ['ADA', 'DRIFTQUEEN', 'LASTLAP', 'NOONRACER']; // also listed in pages/community.html
const creatorInfo = "Enter your favourite creator's code. It's free, and lets them know they got you racing. You'll find codes on the community page.";

const refuse = (msg) => ({ response_code: 0, popup_title: 'SHOP', msg });
const productOf = (name) => (Object.hasOwn(products, name) ? products[name] : undefined);

// ---- what the client shows ----

const typeOf = ({ costs, crate }) => (costs !== 'AD' ? 2 : crate === undefined ? 1 : 4);

function itemOf(name, id, account, baseUrl) {
  const { costs, gives, name: title, text, img, offer = '', right } = products[name];
  const isGone = isSoldOut(account, name);
  const isForAd = costs === 'AD';
  return {
    product_id: name,
    id,
    type: typeOf(products[name]),
    img: `${baseUrl}/content/pictures/shop/${img}.png`,
    desc: title ?? `${gives[0]} coins`,
    sub_desc: text ?? (gives ? gives.join(' ').replace(/(\w+) (\d+)/, '$2 $1') : 'Watch an ad'),
    offer_txt: isGone ? '' : offer,
    btn_txt: isGone ? (right ? 'OWNED' : 'CLAIMED') : isForAd ? 'FREE' : String(costs[1]),
    btn_icon: isGone || isForAd ? '' : costs[0],
    btn_status: isGone || isLocked(account, name) ? 0 : 1,
    purchased: isGone ? 'Y' : 'N',
  };
}

const itemsOf = {
  EXCHANGE: () => [{ product_id: 'exchange', type: 2, id: 5, btn_status: 1, desc: `Move QP from your races to your market balance. Minimum: ${leastExchange} QP.` }],
  CREATOR_CODE: ({ account }) => [{ desc: account.creatorCode ?? '', sub_desc: creatorInfo }],
};

const sectionOf = ({ id, title, layout, isDaily = false, sells = [] }, context) => ({
  id,
  card_title: title,
  layout_type: layout,
  c_s_title: 'Y',
  c_s_time: isDaily ? 'Y' : 'N',
  time: { i_d: 'N', r_time: String(secondsToMidnight()) },
  data: itemsOf[layout]?.(context) ?? sells.map((name) => itemOf(name, id, context.account, context.baseUrl)),
});

// ---- buying ----

function exchange(form, account) {
  const amount = Number(form.exchange_value);
  if (!Number.isSafeInteger(amount) || amount < leastExchange) return refuse(`You must move at least ${leastExchange} QP.`);
  if (amount > account.balances.earnedQp) return refuse("You haven't earned that much QP yet.");
  account.balances.earnedQp -= amount;
  account.balances.marketQp += amount;
  return { popup_title: 'QP WALLET', msg: `You have moved ${amount} QP to your market balance.`, deduction: 'QP', reload_api: true };
}

function grant(name, account, baseUrl) {
  const { gives, crate, right, name: title } = products[name];
  note(account, name);
  if (crate !== undefined) return { popup_title: title, ...openCrate(account, crate, baseUrl) };
  if (right) {
    account[right] = true;
    return { popup_title: 'THANK YOU', msg: `${title}: now active!`, reload_api: true };
  }
  const [currency, amount] = gives;
  earn(account, currency, amount);
  return { popup_title: 'THANK YOU', msg: `You got ${amount} ${currency}.`, reward: amount, reward_type: numberOf(currency), animation_id: 1 };
}

function buy(form, { account, baseUrl }, isAdCrate) {
  const name = String(form.product_id);
  if (name === 'exchange' && !isAdCrate) return exchange(form, account);
  if (isAddOn(name) && !isAdCrate) return sellAddOn(account, name); // add-ons are sold in the garage
  const product = productOf(name);
  if (!product || (typeOf(product) === 4) !== isAdCrate) return refuse('This item is no longer available.');
  if (isSoldOut(account, name)) return refuse(product.right ? 'You already have this.' : "You've already claimed this today. Come back tomorrow!");
  if (daysOfAd().every((day) => isLocked(account, name, day))) return refuse('Claim the previous reward first.');
  if (product.costs === 'AD') return grant(name, account, baseUrl);
  const [currency, price] = product.costs;
  if (!canPay(account, currency, price)) return refuse(`You need ${price} ${currency} for this.`);
  pay(account, currency, price);
  return { deduction: currency, ...grant(name, account, baseUrl) };
}

whenWatched('', (form, context) => {
  const { crate_data, ...reply } = buy(form, context, true);
  return { ...reply, reward_data: { crate_data } };
});

whenWatched('shop', (form, { account }) => {
  if (form.reward !== 'blueprint' || !account.hasBlueprintToWatch) return refuse('This reward is no longer available.');
  delete account.hasBlueprintToWatch;
  return { reward_data: { blueprint_data: [drawBlueprint(account)] } };
});

const fromShop = (form, context) => buy(form, context, false);
const [granted, sold] = [once(fromShop), sell(fromShop)];

export default {
  'api/get_store_data': forPlayer((form, context) => ({ shop: sections.map((section) => sectionOf(section, context)) })),
  'api/validate_inapp_purchase': forPlayer((form, context) => (productOf(form.product_id)?.costs === 'AD' ? granted : sold)(form, context)),
  'api/ad_rewards': forPlayer(once(rewardWatched)),

  'api/creator_code': forPlayer((form, { account }) => {
    const code = String(form.code ?? '').trim().toUpperCase();
    if (form.action === '2') {
      delete account.creatorCode;
      return { status_code: 1, msg: "You've stopped supporting this creator." };
    }
    if (!creators.includes(code)) return { status_code: 0, msg: 'There is no creator with this code.' };
    account.creatorCode = code;
    return { status_code: 1, msg: `Thank you for supporting ${code}!` };
  }),
};
