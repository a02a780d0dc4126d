// Faces and lines of drawables, gathered for views that nobody sees. They serve until something changes.
#pragma once

#include <memory>
#include <set>
#include <vector>

#include "database/ZrDbObjectReactor.h"
#include "spaceviews/SpaceLines.h"
#include "viewports/graphics_view.h"

class SpaceModel;

class GatheredModel final : public ZrGsModel, private ZrDbDatabaseReactor
{
public:
    GatheredModel(RenderType type, int order) : m_type(type), m_order(order) {}
    ~GatheredModel() override;
    GatheredModel(const GatheredModel&) = delete;
    GatheredModel& operator=(const GatheredModel&) = delete;

    void onAdded(ZrGiDrawable* child, ZrGiDrawable* parent) override;
    void onModified(ZrGiDrawable*, ZrGiDrawable*) override { invalidate(); }
    void onErased(const ZrGiDrawable* child, ZrGiDrawable*) override { erase(child); }
    void erase(const ZrGiDrawable* drawable); // with its children
    void invalidate();

    bool isBelow(const GatheredModel& other) const
    {
        return std::pair(m_type, m_order) < std::pair(other.m_type, other.m_order);
    }
    bool isAboveFaces() const { return m_type > Sprites; } // of the models below

    // For a viewport that sees it. False: the user interrupts.
    bool gather(ZrViewport& viewport, bool withFaces);
    const std::vector<std::shared_ptr<SpaceModel>>& faces() const { return m_faces; }
    const std::vector<SpaceLine>& lines() const { return m_lines; }

private:
    struct Shown {
        const ZrGiDrawable *drawable, *parent; // null: it stands by itself
        ZrDbObjectId id; // of one that lives in a drawing: it is opened when it is drawn
    };
    bool gatherSpace(ZrViewport& viewport, bool withFaces);
    void draw(ZrGiContextImp& context) const;

    void objectAppended(const ZrDbDatabase*, const ZrDbObject*) override { invalidate(); }
    void objectUnAppended(const ZrDbDatabase*, const ZrDbObject*) override { invalidate(); }
    void objectReAppended(const ZrDbDatabase*, const ZrDbObject*) override { invalidate(); }
    void objectModified(const ZrDbDatabase*, const ZrDbObject*) override { invalidate(); }
    void objectErased(const ZrDbDatabase*, const ZrDbObject*, bool) override { invalidate(); }
    void goodbye(const ZrDbDatabase* drawing) override;

    const RenderType m_type;
    const int m_order;
    std::vector<Shown> m_shown;
    std::set<const ZrDbDatabase*> m_followed;
    std::vector<std::shared_ptr<SpaceModel>> m_faces;
    std::vector<SpaceLine> m_lines;
    bool m_isGathered = false, m_hasFaces = false;
    double m_pixel = 0; // display units, when curves were cut into pieces
};
