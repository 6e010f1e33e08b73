/** Two teams of eleven, in the order in which they bat. */
export const teams = [
  {
    name: "Harbour City",
    players: [
      ...["Amara Singh", "Ruan de Wit", "Imran Qureshi", "Kofi Mensah", "Dylan Hart", "Sanjay Rao", "Tom Ashdown"],
      ...["Ravi Menon", "Owen Blake", "Farid Khan", "Jude Okoro"],
    ],
  },
  {
    name: "Northern Lights",
    players: [
      ...["Nils Berg", "Marek Novak", "Theo Lindqvist", "Hamza Idris", "Sam Whitlock", "Priyan Silva", "Eli Costa"],
      ...["Arjun Pillai", "Yusuf Karim", "Ben Tait", "Luca Moretti"],
    ],
  },
] as const;

/** Each over by its bowler: the runs of its balls, and W for a wicket. */
const innings = [
  [
    ["Luca Moretti", "1460W4"],
    ["Ben Tait", "441602"],
    ["Yusuf Karim", "46410W"],
    ["Luca Moretti", "640214"],
    ["Arjun Pillai", "4W0611"],
    ["Luca Moretti", "W41W06"],
  ],
  [
    ["Farid Khan", "4014W2"],
    ["Jude Okoro", "614041"],
    ["Ravi Menon", "W06214"],
    ["Owen Blake", "146W04"],
    ["Farid Khan", "621401"],
    ["Jude Okoro", "4W6126"],
  ],
] as const;

export interface Ball {
  /** 0 for the first innings, in which the first team bats. */
  innings: 0 | 1;
  over: number;
  /** A number of runs, or W for a wicket. */
  mark: string;
  runs: number;
  isWicket: boolean;
  striker: string;
  nonStriker: string;
  bowler: string;
}

/** Plays the overs. Who faces whom follows from the runs: batters change ends after odd ones, and after each over. */
function play(overs: (typeof innings)[number], number: 0 | 1): Ball[] {
  const [first, second, ...waiting] = teams[number].players;
  let striker: string = first;
  let nonStriker: string = second;
  const changeEnds = () => ([striker, nonStriker] = [nonStriker, striker]);
  return overs.flatMap(([bowler, marks], over) => {
    const balls = [...marks].map((mark) => {
      const isWicket = mark === "W";
      const runs = isWicket ? 0 : Number(mark);
      const ball = { innings: number, over, mark, runs, isWicket, striker, nonStriker, bowler };
      if (isWicket) striker = waiting.shift() ?? "";
      if (runs % 2) changeEnds();
      return ball;
    });
    changeEnds();
    return balls;
  });
}

/** The whole match, ball by ball. */
export const sampleMatch: readonly Ball[] = innings.flatMap((overs, number) => play(overs, number as 0 | 1));
