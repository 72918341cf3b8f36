// The shop: what it shows, and buying its products.
import { rewardWatchedAd, whenWatched } from '../adRewards.mjs';
import { drawBlueprint, openCrate } from '../crates.mjs';
import { possibleAdDays, secondsToMidnight } from '../days.mjs';
import { forPlayer } from '../forPlayer.mjs';
import { isAddOn, sellAddOn } from '../garage/addons.mjs';
import { once, sell } from '../once.mjs';
import { canPay, earn, numberOf, pay } from '../purse.mjs';
import { countProduct, isLocked, isSoldOut, products, sections } from '../store.mjs';

const minExchange = 10_000; // QP
const creators = ['ADA', 'DRIFTQUEEN', 'LASTLAP', 'NOONRACER']; // also listed in pages/community.html
const creatorInfo = "Enter your favourite creator's code. It's free, and lets them know they got you racing. You'll find codes on the community page.";

const shopError = (msg) => ({ response_code: 0, popup_title: 'SHOP', msg });

// The client's types of products. Crates for an advertisement are bought with another endpoint than the other products.
const productTypes = { free: 1, paid: 2, adCrate: 4 };
function typeOf({ costs, crate }) {
  if (costs !== 'AD') return productTypes.paid;
  return crate === undefined ? productTypes.free : productTypes.adCrate;
}

// ---- what the client shows ----

function showProduct(name, sectionId, { account, baseUrl }) {
  const product = products[name];
  const { costs, gives, name: title, text, img, offer = '' } = product;
  const shown = {
    product_id: name,
    id: sectionId,
    type: typeOf(product),
    img: `${baseUrl}/content/pictures/shop/${img}.png`,
    desc: title ?? `${gives[0]} coins`,
    sub_desc: text ?? (gives ? `${gives[1]} ${gives[0]}` : 'Watch an ad'),
  };
  if (isSoldOut(account, name)) {
    return { ...shown, offer_txt: '', btn_txt: product.right ? 'OWNED' : 'CLAIMED', btn_icon: '', btn_status: 0, purchased: 'Y' };
  }
  const price = costs === 'AD' ? { btn_txt: 'FREE', btn_icon: '' } : { btn_txt: String(costs[1]), btn_icon: costs[0] };
  return { ...shown, offer_txt: offer, ...price, btn_status: isLocked(account, name) ? 0 : 1, purchased: 'N' };
}

function showSection({ id, title, layout, isDaily = false, sells = [] }, context) {
  return {
    id,
    card_title: title,
    layout_type: layout,
    c_s_title: 'Y',
    c_s_time: isDaily ? 'Y' : 'N',
    time: { i_d: 'N', r_time: String(secondsToMidnight()) },
    data: specialSections[layout]?.(context) ?? sells.map((name) => showProduct(name, id, context)),
  };
}

// The contents of the sections that sell no products, by layout.
const specialSections = {
  EXCHANGE: () => [{ product_id: 'exchange', type: 2, id: 5, btn_status: 1, desc: `Move QP from your races to your market balance. Minimum: ${minExchange} QP.` }],
  CREATOR_CODE: ({ account }) => [{ desc: account.creatorCode ?? '', sub_desc: creatorInfo }],
};

// ---- buying ----

// Sells one of the products, or an add-on for the garage.
function buyProduct(form, context) {
  const { account } = context;
  const name = String(form.product_id);
  if (name === 'exchange') return exchangeQp(Number(form.exchange_value), account);
  if (isAddOn(name)) return sellAddOn(account, name);
  return sellProduct(name, context, { isAdCrate: false });
}

function sellProduct(name, context, { isAdCrate }) {
  const { account } = context;
  const product = Object.hasOwn(products, name) ? products[name] : undefined;
  const isOfType = product !== undefined && (typeOf(product) === productTypes.adCrate) === isAdCrate;
  if (!isOfType) return shopError('This item is no longer available.');
  if (isSoldOut(account, name)) return shopError(product.right ? 'You already have this.' : "You've already claimed this today. Come back tomorrow!");
  if (possibleAdDays().every((day) => isLocked(account, name, day))) return shopError('Claim the previous reward first.');
  if (product.costs === 'AD') return grantProduct(name, context);
  const [currency, price] = product.costs;
  if (!canPay(account, currency, price)) return shopError(`You need ${price} ${currency} for this.`);
  pay(account, currency, price);
  return { deduction: currency, ...grantProduct(name, context) };
}

function grantProduct(name, { account, baseUrl }) {
  const { gives, crate, right, name: title } = products[name];
  countProduct(account, name);
  if (crate !== undefined) return { popup_title: title, ...openCrate(account, crate, baseUrl) };
  if (right) {
    account[right] = true;
    return { popup_title: 'THANK YOU', msg: `${title}: now active!`, reload_api: true };
  }
  const [currency, amount] = gives;
  earn(account, currency, amount);
  return { popup_title: 'THANK YOU', msg: `You got ${amount} ${currency}.`, reward: amount, reward_type: numberOf(currency), animation_id: 1 };
}

// Moves QP from the balance of earned QP to the market balance.
function exchangeQp(amount, { balances }) {
  if (!Number.isSafeInteger(amount) || amount < minExchange) return shopError(`You must move at least ${minExchange} QP.`);
  if (amount > balances.earnedQp) return shopError("You haven't earned that much QP yet.");
  balances.earnedQp -= amount;
  balances.marketQp += amount;
  return { popup_title: 'QP WALLET', msg: `You have moved ${amount} QP to your market balance.`, deduction: 'QP', reload_api: true };
}

// ---- rewards for advertisements ----

whenWatched('', (form, context) => {
  const { crate_data, ...reply } = sellProduct(String(form.product_id), context, { isAdCrate: true });
  return { ...reply, reward_data: { crate_data } };
});

whenWatched('shop', (form, { account }) => {
  if (form.reward !== 'blueprint' || !account.hasBlueprintToWatch) return shopError('This reward is no longer available.');
  delete account.hasBlueprintToWatch;
  return { reward_data: { blueprint_data: [drawBlueprint(account)] } };
});

// ---- creator codes ----

function chooseCreator(form, { account }) {
  if (form.action === '2') {
    delete account.creatorCode;
    return { status_code: 1, msg: "You've stopped supporting this creator." };
  }
  const code = String(form.code ?? '').trim().toUpperCase();
  if (!creators.includes(code)) return { status_code: 0, msg: 'There is no creator with this code.' };
  account.creatorCode = code;
  return { status_code: 1, msg: `Thank you for supporting ${code}!` };
}

const buyForAd = once(buyProduct);
const buyForCoins = sell(buyProduct);
const costsAd = (name) => Object.hasOwn(products, name) && products[name].costs === 'AD';

export default {
  'api/get_store_data': forPlayer((form, context) => ({ shop: sections.map((section) => showSection(section, context)) })),
  'api/validate_inapp_purchase': forPlayer((form, context) => (costsAd(form.product_id) ? buyForAd : buyForCoins)(form, context)),
  'api/ad_rewards': forPlayer(once(rewardWatchedAd)),
  'api/creator_code': forPlayer(chooseCreator),
};
