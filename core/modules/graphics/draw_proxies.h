// Draw objects that hand all calls on to another one. Modules derive from them to change single answers of
// what an object is drawn with. What is wrapped is not owned, and outlives the proxy.
#pragma once

#include "gi/ZrGiWorldDraw.h"

// Passes the calls of a draw object on to a wrapped one, so that a derived class overrides only
// what it wants to change. This base holds the pointer and what world and viewport drawing have in
// common; the two classes derived from it add the geometry and, for viewports, the queries about
// the viewport. ZrEdSubEntityTraitsProxy does the same for traits, but nothing here joins it to
// the draw proxies. Nothing is cached, and the pointer is used without a test, so it must not be
// null.
template <class Draw> class ZrEdCommonDrawProxy : public Draw
{
public:
    ZrGiRegenType regenType() const override { return m_draw->regenType(); }
    bool regenAbort() const override { return m_draw->regenAbort(); }
    // Gives out the traits of the wrapped object itself. A class that wants to change colours or
    // layers on their way has to override this and return a ZrEdSubEntityTraitsProxy, which must
    // live as long as the reference is used.
    ZrGiSubEntityTraits& subEntityTraits() const override { return m_draw->subEntityTraits(); }
    ZrGiGeometry* rawGeometry() const override { return m_draw->rawGeometry(); }
    bool isDragging() const override { return m_draw->isDragging(); }
    double deviation(ZrGiDeviationType type, const ZrGePoint3d& at) const override
    {
        return m_draw->deviation(type, at);
    }
    unsigned numberOfIsolines() const override { return m_draw->numberOfIsolines(); }
    ZrGiContext* context() override { return m_draw->context(); }
    bool secondaryCall() const override { return m_draw->secondaryCall(); }

protected:
    explicit ZrEdCommonDrawProxy(Draw* draw) : m_draw(draw) {}

    // The pointer is fixed, but what it points to isn't const, so the const methods above may call
    // non-const ones.
    Draw* const m_draw;
};

class ZrEdWorldDrawProxy : public ZrEdCommonDrawProxy<ZrGiWorldDraw>
{
public:
    explicit ZrEdWorldDrawProxy(ZrGiWorldDraw* draw) : ZrEdCommonDrawProxy(draw) {}

    // What is drawn through this reference goes straight to the wrapped geometry and doesn't pass
    // the proxy. To catch the shapes themselves, override this and give out another geometry.
    ZrGiWorldGeometry& geometry() const override { return m_draw->geometry(); }
};

class ZrEdViewportDrawProxy : public ZrEdCommonDrawProxy<ZrGiViewportDraw>
{
public:
    explicit ZrEdViewportDrawProxy(ZrGiViewportDraw* draw) : ZrEdCommonDrawProxy(draw) {}

    ZrGiViewport& viewport() const override { return m_draw->viewport(); }
    ZrGiViewportGeometry& geometry() const override { return m_draw->geometry(); }
    unsigned sequenceNumber() const override { return m_draw->sequenceNumber(); }
    bool isValidId(unsigned long long id) const override { return m_draw->isValidId(id); }
    ZrDbObjectId viewportObjectId() const override { return m_draw->viewportObjectId(); }
};

// Setters and getters both go to the wrapped traits; the proxy holds no values. If a derived class
// alters a value in a setter, the getter asks the object that got the altered one: after a
// setColor that passes on 1 instead of 3, color() asks an object that was told 1.
class ZrEdSubEntityTraitsProxy : public ZrGiSubEntityTraits
{
public:
    explicit ZrEdSubEntityTraitsProxy(ZrGiSubEntityTraits* traits) : m_traits(traits) {}

    void setColor(unsigned short index) override { m_traits->setColor(index); }
    void setTrueColor(const ZrCmEntityColor& color) override { m_traits->setTrueColor(color); }
    void setLayer(ZrDbObjectId layer) override { m_traits->setLayer(layer); }
    void setLineType(ZrDbObjectId linetype) override { m_traits->setLineType(linetype); }
    void setSelectionMarker(long long marker) override { m_traits->setSelectionMarker(marker); }
    void setFillType(ZrGiFillType type) override { m_traits->setFillType(type); }
    using ZrGiSubEntityTraits::setLineWeight; // with pixels: comes here without them
    // Overriding this one overload would hide the others of the base class; the using declaration
    // above keeps them callable on the proxy.
    void setLineWeight(ZrDb::LineWeight weight) override { m_traits->setLineWeight(weight); }
    // The default is repeated because it is taken from the static type of the call, not from the
    // method overridden: setLineTypeScale() on the proxy passes 1.
    void setLineTypeScale(double scale = 1) override { m_traits->setLineTypeScale(scale); }
    void setLinePattern(int pattern) override { m_traits->setLinePattern(pattern); }
    void setThickness(double thickness) override { m_traits->setThickness(thickness); }
    void setVisualStyle(ZrDbObjectId style) override { m_traits->setVisualStyle(style); }
    void setPlotStyleName(ZrDb::PlotStyleNameType type, const ZrDbObjectId& id = ZrDbObjectId::kNull) override
    {
        m_traits->setPlotStyleName(type, id);
    }
    void setMaterial(ZrDbObjectId material) override { m_traits->setMaterial(material); }
    void setMapper(const ZrGiMapper* mapper) override { m_traits->setMapper(mapper); }
    void setSectionable(bool sectionable) override { m_traits->setSectionable(sectionable); }
    unsigned setDrawFlags(unsigned flags) override { return m_traits->setDrawFlags(flags); }
    void setShadowFlags(ShadowFlags flags) override { m_traits->setShadowFlags(flags); }
    void setSelectionGeom(bool isForSelection) override { m_traits->setSelectionGeom(isForSelection); }
    void setTransparency(const ZrCmTransparency& transparency) override
    {
        m_traits->setTransparency(transparency);
    }
    void setFill(const ZrGiFill* fill) override { m_traits->setFill(fill); }

    unsigned short color() const override { return m_traits->color(); }
    ZrCmEntityColor trueColor() const override { return m_traits->trueColor(); }
    ZrDbObjectId layerId() const override { return m_traits->layerId(); }
    ZrDbObjectId lineTypeId() const override { return m_traits->lineTypeId(); }
    ZrGiFillType fillType() const override { return m_traits->fillType(); }
    ZrDb::LineWeight lineWeight() const override { return m_traits->lineWeight(); }
    double lineTypeScale() const override { return m_traits->lineTypeScale(); }
    int linePattern() const override { return m_traits->linePattern(); }
    double thickness() const override { return m_traits->thickness(); }
    ZrDbObjectId visualStyle() const override { return m_traits->visualStyle(); }
    // Two answers: the type is returned and id is filled in, so an override that changes one has
    // to keep the other in step.
    ZrDb::PlotStyleNameType getPlotStyleNameId(ZrDbObjectId& id) const override
    {
        return m_traits->getPlotStyleNameId(id);
    }
    ZrDbObjectId materialId() const override { return m_traits->materialId(); }
    const ZrGiMapper* mapper() const override { return m_traits->mapper(); }
    bool sectionable() const override { return m_traits->sectionable(); }
    unsigned drawFlags() const override { return m_traits->drawFlags(); }
    ShadowFlags shadowFlags() const override { return m_traits->shadowFlags(); }
    bool selectionGeom() const override { return m_traits->selectionGeom(); }
    ZrCmTransparency transparency() const override { return m_traits->transparency(); }
    const ZrGiFill* fill() const override { return m_traits->fill(); }

    // Push, pop and clear act on the overrides of the wrapped object. A derived class that holds
    // back a push has to hold back its pop too, or the two no longer pair up there.
    void pushMarkerOverride(bool isActive, long long marker) override
    {
        m_traits->pushMarkerOverride(isActive, marker);
    }
    void popMarkerOverride() override { m_traits->popMarkerOverride(); }
    void clearMarkerOverride() override { m_traits->clearMarkerOverride(); }

protected:
    ZrGiSubEntityTraits* const m_traits;
};
