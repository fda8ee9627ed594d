import logo from "./google.svg";

export const GoogleLogo = ({ size = 20 }: { size?: number }) => (
  <img src={logo} alt="" width={size} height={size} />
);
