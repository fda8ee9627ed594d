import type { ComponentType } from "react";

/** Any icon of lucide-react, or a drawing of our own that takes the same size. */
export type IconComponent = ComponentType<{ size?: number }>;
