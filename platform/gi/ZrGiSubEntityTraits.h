// How the next strokes look: set by entities while they draw.
#pragma once

#include "gi/codes.h"
#include "gi/colour.h"
#include "gi/lineweight.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrRxClass.h"

class ZrGiFill;
class ZrGiMapper;

// Many setters are empty here and their getters answer a fixed value: after setThickness(5)
// thickness() still gives 0. A context that cares for a trait must override both, or what is set
// can't be read back.
class ZrGiSubEntityTraits : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrGiSubEntityTraits)

public:
    // Values to choose from, not bits to join: both is 0, and 1 | 2 names nothing.
    enum ShadowFlags : int { kShadowsBoth = 0, kShadowsReceivedOnly = 1, kShadowsCastOnly = 2 };

    virtual void setColor(unsigned short index) = 0;
    virtual void setTrueColor(const ZrCmEntityColor& color) = 0;
    virtual void setLayer(ZrDbObjectId layer) = 0;
    virtual void setLineType(ZrDbObjectId linetype) = 0;
    virtual void setSelectionMarker(long long marker) = 0;
    virtual void setFillType(ZrGiFillType type) = 0;
    virtual void setLineWeight(ZrDb::LineWeight weight) = 0;
    // The pixels matter only with kWidthInPixels. A class that overrides just one of the two
    // overloads hides the other from calls through its own type.
    virtual void setLineWeight(ZrDb::LineWeight weight, char pixels); // how many kWidthInPixels means
    // Empty, though lineTypeScale() is pure: a context that ignores scales must still answer one.
    virtual void setLineTypeScale(double = 1.0) {}
    virtual void setLinePattern(int) {} // dashes in pixels; 0: solid
    virtual void setThickness(double) {}
    virtual void setVisualStyle(ZrDbObjectId) {}
    // Only kPlotStyleById needs the id, hence its null default.
    virtual void setPlotStyleName(ZrDb::PlotStyleNameType, const ZrDbObjectId& = ZrDbObjectId::kNull) {}
    virtual void setMaterial(ZrDbObjectId) {}
    virtual void setMapper(const ZrGiMapper*) {}
    virtual void setSectionable(bool) {}
    // Bits of ZrGiDrawFlag, joined: Hairline | NeverPicked is 0x200020.
    virtual unsigned setDrawFlags(unsigned) { return 0; }
    virtual void setShadowFlags(ShadowFlags) {}
    virtual void setSelectionGeom(bool) {}
    virtual void setTransparency(const ZrCmTransparency&) {}
    // Set it before the edges of the area go to ZrGiGeometry::edge, which are meant for the fill
    // that the traits hold then.
    virtual void setFill(const ZrGiFill*) {}

    virtual unsigned short color() const = 0;
    virtual ZrCmEntityColor trueColor() const = 0;
    virtual ZrDbObjectId layerId() const = 0;
    virtual ZrDbObjectId lineTypeId() const = 0;
    virtual ZrGiFillType fillType() const = 0;
    virtual ZrDb::LineWeight lineWeight() const = 0;
    virtual double lineTypeScale() const = 0;
    virtual int linePattern() const { return 0; }
    virtual double thickness() const { return 0; }
    virtual ZrDbObjectId visualStyle() const { return {}; }
    // Two answers: the kind is returned, the id goes into the argument.
    virtual ZrDb::PlotStyleNameType getPlotStyleNameId(ZrDbObjectId& id) const;
    virtual ZrDbObjectId materialId() const { return {}; }
    // Null unless overridden, as is fill(): look before use.
    virtual const ZrGiMapper* mapper() const { return nullptr; }
    virtual bool sectionable() const { return false; }
    virtual unsigned drawFlags() const { return 0; }
    virtual ShadowFlags shadowFlags() const { return kShadowsBoth; }
    virtual bool selectionGeom() const { return false; }
    virtual ZrCmTransparency transparency() const { return {}; }
    virtual const ZrGiFill* fill() const { return nullptr; }

    // While one is active, it stands for every marker that is set.
    virtual void pushMarkerOverride(bool, long long) {}
    virtual void popMarkerOverride() {}
    virtual void clearMarkerOverride() {}
};

// What a whole drawable may set before it draws.
class ZrGiDrawableTraits : public ZrGiSubEntityTraits
{
    ZR_RX_MEMBERS(ZrGiDrawableTraits)

public:
    enum SelectionFlags : unsigned { kNotSelectable = 1 };

    virtual void setupForEntity(ZrDbObjectId) {}
    // For drawables that belong to no drawing. eBadArgument: the context knows no such flag.
    virtual Zorv::ErrorStatus setSelectionFlags(unsigned) { return Zorv::eBadArgument; }
    // 0 means that it can be picked. This fits setSelectionFlags, which refuses in the base and so
    // changes nothing.
    virtual unsigned selectionFlags() const { return 0; }
    virtual void addLight(ZrDbObjectId) {}
};
