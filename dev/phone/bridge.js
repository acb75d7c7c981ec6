// The bridge that a phone's web view sets up before the app loads; the development host answers in the phone's place.
// `?device=<name>` picks the phone on first load; this browser then stays with it.
(() => {
  const params = new URLSearchParams(location.search);
  const device = params.get('device') ?? localStorage.getItem('dev-device') ?? 'phone';
  localStorage.setItem('dev-device', device);
  if (params.has('device')) history.replaceState(null, '', location.pathname);
  const base = `/dev/devices/${encodeURIComponent(device)}`;

  const request = new XMLHttpRequest();
  request.open('GET', `${base}/bridge`, false);
  request.send();
  const phone = JSON.parse(request.responseText);

  if (phone.platform === 'ios') window.webkit = { messageHandlers: { bridge: { postMessage: () => {} } } };
  else window.androidBridge = { postMessage: () => {} };

  const listeners = new Map();
  let nextId = 1;
  new EventSource(`${base}/events`).onmessage = ({ data }) => {
    const event = JSON.parse(data);
    for (const listener of listeners.values())
      if (listener.plugin === event.plugin && listener.name === event.name) listener.callback(event.data);
  };

  const call = async (plugin, method, options) => {
    const response = await fetch(`${base}/plugins/${plugin}/${method}`, {
      method: 'POST',
      body: JSON.stringify(options ?? {}),
    });
    const answer = await response.json();
    if (response.ok) return answer;
    throw Object.assign(new Error(answer.message), { code: answer.code });
  };

  window.Capacitor = {
    PluginHeaders: phone.plugins,
    isNativePlatform: () => true,
    getPlatform: () => phone.platform,
    isPluginAvailable: name => phone.plugins.some(plugin => plugin.name === name),
    nativePromise: call,
    nativeCallback(plugin, method, options, callback) {
      if (method === 'removeListener') return listeners.delete(options.callbackId);
      const callbackId = String(nextId++);
      listeners.set(callbackId, { plugin, name: options.eventName, callback });
      return callbackId;
    },
  };
})();
