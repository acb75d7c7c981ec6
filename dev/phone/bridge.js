// Runs before the app, as in a phone's web view, and connects it to the native side, which the development host plays.
// The host replaces PHONE with the settings of the phone and appends the script of the real native bridge.
/* global PHONE */
(({ name, platform, plugins }) => {
  // Ionic recognises a phone by the user agent of the browser and by its touch screen.
  const matchMedia = window.matchMedia.bind(window);
  window.matchMedia = query => matchMedia(query === '(any-pointer:coarse)' ? 'all' : query);
  const isTablet = Math.min(innerWidth, innerHeight) >= 600;
  const userAgent =
    platform === 'ios'
      ? `Mozilla/5.0 (${isTablet ? 'iPad' : 'iPhone'}; CPU OS 18_0 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148`
      : `Mozilla/5.0 (Linux; Android 16; Pixel) AppleWebKit/537.36 Chrome/140.0 ${isTablet ? '' : 'Mobile '}Safari/537.36`;
  Object.defineProperty(navigator, 'userAgent', { get: () => userAgent });

  const socket = new WebSocket(`ws://${location.host}/dev/devices/${encodeURIComponent(name)}/bridge`);
  const waiting = [];
  const post = call => (socket.readyState === WebSocket.OPEN ? socket.send(call) : waiting.push(call));
  socket.onopen = () => waiting.splice(0).forEach(call => socket.send(call));
  socket.onmessage = ({ data }) => {
    const { open, back, lifecycle, ...result } = JSON.parse(data);
    if (open) window.open(open);
    else if (back === 'history') history.back();
    else if (back) window.Capacitor.triggerEvent('backbutton', 'document');
    else if (lifecycle) window.Capacitor.triggerEvent(lifecycle, 'document');
    else window.Capacitor.fromNative(result);
  };
  socket.onclose = () => console.error('The simulated phone is gone. Is the development host running?');

  if (platform === 'ios') {
    window.webkit = { messageHandlers: { bridge: { postMessage: call => post(JSON.stringify(call)) } } };
  } else {
    window.androidBridge = { postMessage: post };
  }
  window.WEBVIEW_SERVER_URL = location.origin;
  window.Capacitor = { Plugins: {}, PluginHeaders: plugins };
})(PHONE);
