/*
 * Ties the fields of the advertisement records to their keys in the data. The quoted keys belong
 * to the data format, including spellings such as "baloon", so renaming a field must leave its key
 * unchanged.
 */
#include "game/online/records/AdRecords.h"

namespace zento {

using engine::Fields;

void AdsSettings::Describe(Fields& fields) {
    fields("ENABLE_ADS", enable_ads)("ADS_DURATION", ads_duration)("MAX_ADS", max_ads)("MAX_REWARDED_ADS", max_rewarded_ads)("MEDIATION", mediation);
}
void DynamicAds::Describe(Fields& fields) { fields("cat", catergoryID)("mat", materialID); }
void AdsData::Describe(Fields& fields) { fields("version", adsVersion)("ads", ads); }
void FlyingObjectAds_Data::Describe(Fields& fields) { fields("version", flying_obj_adsVersion)("blimp", blimp)("baloon", airBallon); }

} // namespace zento
