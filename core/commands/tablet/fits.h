// How a drawing that lies on the tablet leads to the one on the screen: by points that are known on both.
#pragma once

#include <vector>

#include "geometry/points.h"

struct TabletPair {
    ZrGePoint2d onTablet, inDrawing;
};

struct TabletFit {
    enum Outcome { Exact, Fitted, TooFewPoints, Impossible };

    Outcome outcome = Impossible;
    double matrix[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}; // for (x, y, 1) on the tablet

    bool isUsable() const { return outcome == Exact || outcome == Fitted; }
    ZrGePoint2d inDrawing(ZrGePoint2d onTablet) const;
};

// Each leaves the least sum of squared distances.
TabletFit fitOrthogonal(const std::vector<TabletPair>& pairs); // turned, scaled and moved
TabletFit fitAffine(const std::vector<TabletPair>& pairs);     // the paper has stretched as well
TabletFit fitProjective(const std::vector<TabletPair>& pairs); // it is a picture that was taken aslant

// How far the fitted points lie beside those in the drawing.
struct TabletResiduals {
    TabletResiduals(const TabletFit& fit, const std::vector<TabletPair>& pairs);

    double rootMeanSquare = 0, deviation = 0;
    double largest = -1, secondLargest = -2;
    int largestAt = 0, secondLargestAt = 0; // number of the point, from 1
};
