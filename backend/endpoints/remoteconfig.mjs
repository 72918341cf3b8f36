// The first call of the client: where everything is.
export default {
  'api/get_remoteconfig': (form, { baseUrl }) => {
    const catalog = `${baseUrl}/content/catalog.json`;
    return {
      api_base_url: `${baseUrl}/api`,
      mp_base_url: baseUrl,
      fl_namespace: '/friends',
      note: '',
      img_cache_expiry: 1,
      p_url: `${baseUrl}/pages/privacy.html`,
      profile_pic: `${baseUrl}/content/pictures/`,
      decal_url: catalog,
      banner: catalog,
      leaderboard_url: catalog,
      spin_wheel: catalog,
      send_track_points: 'Y',
      upload_ai_data: 'Y',
      chat_msgs: ['Good luck!', 'Well driven!', 'Catch me if you can!', 'One more race?', 'Thank you!'],
      flying_obj_ads: { version: 1, blimp: 'Blimp_Kolva', baloon: 'Balloon_Velmo' },
      ADS_SETTINGS: { ENABLE_ADS: false, ADS_DURATION: 120, MAX_ADS: 5, MAX_REWARDED_ADS: 10, MEDIATION: 0 },
    };
  },
};
