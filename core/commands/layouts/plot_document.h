// What a plot makes of its pages: a PDF file with all of them, or a picture of each.
#pragma once

#include <memory>

#include "runtime/ZrString.h"
#include "viewports/view_scale.h"

class HardVrel;
class ZrPlPlotConfig;

// The sheet and the corner of its printable area, in millimetres; pictures count pixels.
struct PageSheet {
    double width = 0, height = 0, left = 0, bottom = 0;
    double stepsPerUnit = 1;
    bool isUpsideDown = false;
    ZrString title;
    ZrString drawing;  // whose saves may write the file anew; empty: none
    ZrString source;   // where the drawing lies
    DisplayRect drawn; // what the plot covers, in steps from that corner
};

class PlotDocument
{
public:
    virtual ~PlotDocument() = default;

    // Steps of the device for a millimetre of a sheet; whoever shows pages needs fewer.
    virtual double resolutionFor(const PageSheet&, double ofDevice) const { return ofDevice; }
    virtual bool hasPaper() const { return true; } // false: it ends where the drawing does
    virtual bool add(const HardVrel& page, const PageSheet& sheet) = 0; // false: interrupted, or not written
    virtual bool finish() { return true; } // false: not written, the old file is still there
};

// How many dots an inch of a picture may have at most, for programs. 0: as many as the device wants.
int& mostDotsPerInch();

// Whether what is plotted now are all sheets of the drawing. Else its saves leave the file alone: it may be
// for somebody who isn't to see the others.
bool& plotsAllSheets();

std::unique_ptr<PlotDocument> newPlotFile(const ZrPlPlotConfig& device, const ZrString& file);
