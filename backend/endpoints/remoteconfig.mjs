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
      p_url: `${baseUrl}/content/privacy.html`,
      profile_pic: `${baseUrl}/content/pictures/`,
      decal_url: catalog,
      banner: catalog,
      leaderboard_url: catalog,
      spin_wheel: catalog,
    };
  },
};
