/** How people on other machines get in, for whoever runs Vimo on their own. */
export const lettingIn = {
  question: "How do I let others in?",
  answer:
    "If Vimo runs on your own computer, its links open on that computer only. To let others in, restart Vimo with its address in your network, such as\nVIMO_PUBLIC_URL=http://10.0.0.5:4280 npm start\nThe others start it with\nVIMO_BACKEND=http://10.0.0.5:4280 npm start\ndocs/server.md tells the rest, also how any browser gets in.",
};
