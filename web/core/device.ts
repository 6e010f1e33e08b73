const { userAgent, maxTouchPoints } = navigator;
// An iPad says that it is a Mac, but no Mac has a touch screen.
const isTablet =
  /iPad|Tablet|Android(?!.*Mobile)/i.test(userAgent) || (/Macintosh/.test(userAgent) && maxTouchPoints > 1);
const isPhone = !isTablet && /iPhone|iPod|Android|Mobile/i.test(userAgent);

/** The phone apps show the page inside themselves, and say so on the window. */
const app = window as Window & { isIOSWebView?: boolean; Android?: { isWebView?: () => boolean } };
export const isIOSWebView = app.isIOSWebView === true;
export const isAndroidWebView = app.Android?.isWebView?.() === true;

/** Whether the browser can hold calls. Users or companies switch that off in some, and some apps lack it. */
export const canMeet = () => "RTCPeerConnection" in globalThis;

export const deviceKind = isPhone ? "phone" : isTablet ? "tablet" : "computer";
export const isDesktopView = !isPhone && !isTablet && !isIOSWebView && !isAndroidWebView;
/** Whether this is a phone's or tablet's own browser, where the phone app would serve better. */
export const isMobileWebBrowser = (isPhone || isTablet) && !isIOSWebView && !isAndroidWebView;
