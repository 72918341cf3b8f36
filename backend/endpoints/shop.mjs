// The shop: what it shows, and buying its products.
import { payAdReward, registerAdReward } from '../adRewards.mjs';
import { giveRandomBlueprint, openCrate } from '../crates.mjs';
import { possibleStartDaysOfAd, secondsToMidnight } from '../days.mjs';
import { forPlayer } from '../forPlayer.mjs';
import { isAddOn, sellAddOn } from '../garage/addons.mjs';
import { idempotent, idempotentPurchase } from '../idempotent.mjs';
import { currencyNumberOf, earn, pay } from '../purse.mjs';
import { countPurchase, isLocked, isSoldOut, products, sections } from '../store.mjs';

const minExchange = 10_000; // QP
const creators = ['ADA', 'DRIFTQUEEN', 'LASTLAP', 'NOONRACER']; // also listed in pages/community.html
const creatorInfo = "Enter your favourite creator's code. It's free, and lets them know they got you racing. You'll find codes on the community page.";

const shopError = (msg) => ({ response_code: 0, popup_title: 'SHOP', msg });
const notAvailableReply = shopError('This item is no longer available.');

// The client's types of products. Crates for an advertisement are bought with `ad_rewards`, and all other products with
// `validate_inapp_purchase`.
const productTypes = { free: 1, paid: 2, adCrate: 4 };
function productTypeOf({ costs, crate }) {
  if (costs !== 'AD') return productTypes.paid;
  return crate === undefined ? productTypes.free : productTypes.adCrate;
}

// ---- what the client shows ----

function describeProduct(productName, sectionId, { account, baseUrl }) {
  const product = products[productName];
  return {
    product_id: productName,
    id: sectionId,
    type: productTypeOf(product),
    img: `${baseUrl}/content/pictures/shop/${product.img}.png`,
    ...titlesOf(product),
    ...describeButton(account, productName),
  };
}

// Returns the title and the line below it. Coins have neither in `products`.
function titlesOf({ name, text, gives }) {
  if (!gives) return { desc: name, sub_desc: text ?? 'Watch an ad' };
  const [currency, amount] = gives;
  return { desc: name ?? `${currency} coins`, sub_desc: text ?? `${amount} ${currency}` };
}

function describeButton(account, productName) {
  const { costs, right, offer = '' } = products[productName];
  if (isSoldOut(account, productName)) {
    return { offer_txt: '', btn_txt: right ? 'OWNED' : 'CLAIMED', btn_icon: '', btn_status: 0, purchased: 'Y' };
  }
  const [currency, price] = costs === 'AD' ? ['', 'FREE'] : costs;
  const canBuy = !isLocked(account, productName);
  return { offer_txt: offer, btn_txt: String(price), btn_icon: currency, btn_status: canBuy ? 1 : 0, purchased: 'N' };
}

function describeSection({ id, title, layout, isDaily = false, sells = [] }, context) {
  const describeSpecialSection = specialSections[layout];
  return {
    id,
    card_title: title,
    layout_type: layout,
    c_s_title: 'Y',
    c_s_time: isDaily ? 'Y' : 'N',
    time: { i_d: 'N', r_time: String(secondsToMidnight()) },
    data: describeSpecialSection ? describeSpecialSection(context) : sells.map((productName) => describeProduct(productName, id, context)),
  };
}

// The sections that sell no products, by layout. The functions return their contents.
const specialSections = {
  EXCHANGE: describeExchange,
  CREATOR_CODE: describeCreatorCode,
};
function describeExchange() {
  const text = `Move QP from your races to your market balance. Minimum: ${minExchange} QP.`;
  return [{ product_id: 'exchange', type: productTypes.paid, id: 5, btn_status: 1, desc: text }];
}
function describeCreatorCode({ account }) {
  return [{ desc: account.creatorCode ?? '', sub_desc: creatorInfo }];
}

function openShop(form, context) {
  return { shop: sections.map((section) => describeSection(section, context)) };
}

// ---- buying ----

const isKnownProduct = (productName) => Object.hasOwn(products, productName);
const costsAd = (productName) => isKnownProduct(productName) && products[productName].costs === 'AD';
const isAdCrate = (productName) => isKnownProduct(productName) && productTypeOf(products[productName]) === productTypes.adCrate;

const buyForAd = idempotent(buy);
const buyForCoins = idempotentPurchase(buy);

function buyForAdOrCoins(form, context) {
  return costsAd(form.product_id) ? buyForAd(form, context) : buyForCoins(form, context);
}

// Sells one of the products or an add-on for the garage, or exchanges QP.
function buy(form, context) {
  const { account } = context;
  const name = String(form.product_id);
  if (name === 'exchange') return exchangeQp(Number(form.exchange_value), account);
  if (isAddOn(name)) return sellAddOn(account, name);
  return isAdCrate(name) ? notAvailableReply : sellProduct(name, context);
}

function sellProduct(productName, context) {
  const { account } = context;
  if (!isKnownProduct(productName)) return notAvailableReply;
  const { costs, right } = products[productName];
  if (isSoldOut(account, productName)) {
    return shopError(right ? 'You already have this.' : "You've already claimed this today. Come back tomorrow!");
  }
  // An advertisement may have started before midnight, when the product wasn't locked yet.
  const isLockedOn = (day) => isLocked(account, productName, day);
  if (possibleStartDaysOfAd().every(isLockedOn)) return shopError('Claim the previous reward first.');
  if (costs === 'AD') return grantProduct(productName, context);

  const [currency, price] = costs;
  if (!pay(account, currency, price)) return shopError(`You need ${price} ${currency} for this.`);
  return { deduction: currency, ...grantProduct(productName, context) };
}

// Gives the player what the product contains, and describes it for the client.
function grantProduct(productName, { account, baseUrl }) {
  const { gives, crate, right, name: title } = products[productName];
  countPurchase(account, productName);
  if (crate !== undefined) return { popup_title: title, ...openCrate(account, crate, baseUrl) };
  if (right) {
    account[right] = true;
    return { popup_title: 'THANK YOU', msg: `${title}: now active!`, reload_api: true };
  }
  const [currency, amount] = gives;
  earn(account, currency, amount);
  return {
    popup_title: 'THANK YOU',
    msg: `You got ${amount} ${currency}.`,
    reward: amount,
    reward_type: currencyNumberOf(currency),
    animation_id: 1,
  };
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

registerAdReward('', (form, context) => {
  const productName = String(form.product_id);
  const { crate_data, ...reply } = isAdCrate(productName) ? sellProduct(productName, context) : notAvailableReply;
  return { ...reply, reward_data: { crate_data } };
});

registerAdReward('shop', (form, { account }) => {
  const canGetBlueprint = form.reward === 'blueprint' && account.hasBlueprintToWatch;
  if (!canGetBlueprint) return shopError('This reward is no longer available.');
  delete account.hasBlueprintToWatch;
  return { reward_data: { blueprint_data: [giveRandomBlueprint(account)] } };
});

// ---- creator codes ----

// Stores which creator the player supports, or that they don't support one any more.
function chooseCreator(form, { account }) {
  const wantsToStop = form.action === '2';
  if (wantsToStop) {
    delete account.creatorCode;
    return { status_code: 1, msg: "You've stopped supporting this creator." };
  }
  const code = String(form.code ?? '').trim().toUpperCase();
  if (!creators.includes(code)) return { status_code: 0, msg: 'There is no creator with this code.' };
  account.creatorCode = code;
  return { status_code: 1, msg: `Thank you for supporting ${code}!` };
}

export default {
  'api/get_store_data': forPlayer(openShop),
  'api/validate_inapp_purchase': forPlayer(buyForAdOrCoins),
  'api/ad_rewards': forPlayer(idempotent(payAdReward)),
  'api/creator_code': forPlayer(chooseCreator),
};
