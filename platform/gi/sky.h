// The sky of views in space.
#pragma once

struct ZrGiSkyParameters {
    bool illumination = false; // it lights the drawing, too

    bool operator==(const ZrGiSkyParameters&) const = default;
};
