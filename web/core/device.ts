const { userAgent, maxTouchPoints } = navigator;
// An iPad says that it is a Mac; no Mac has a touch screen.
const isTablet =
  /iPad|Tablet|Android(?!.*Mobile)/i.test(userAgent) || (/Macintosh/.test(userAgent) && maxTouchPoints > 1);
const isPhone = !isTablet && /iPhone|iPod|Android|Mobile/i.test(userAgent);

/** The phone apps show the page inside themselves and say so on the window. */
const app = window as Window & { isIOSWebView?: boolean; Android?: { isWebView?: () => boolean } };
export const isIOSWebView = app.isIOSWebView === true;
export const isAndroidWebView = app.Android?.isWebView?.() === true;

/** Calls are switched off in some browsers, by their users or a company, and missing inside some apps. */
export const canMeet = () => "RTCPeerConnection" in globalThis;

export const deviceKind = isPhone ? "phone" : isTablet ? "tablet" : "computer";
export const isDesktopView = !isPhone && !isTablet && !isIOSWebView && !isAndroidWebView;
/** A phone's or tablet's own browser, where the phone app would serve better. */
export const isMobileWebBrowser = (isPhone || isTablet) && !isIOSWebView && !isAndroidWebView;
