// How large references are in a viewport that hides layers of what they show.
#pragma once

#include <map>
#include <utility>

#include "database/ZrDbExtents.h"
#include "database/ZrDbObject.h"

class ZrDbBlockReference;
class ZrDbEntity;
class ZrViewport;
struct ZrDbStub;

enum class Medium { Screen, Paper }; // some layers are never plotted

// Looks into each block once.
class ShownExtents
{
public:
    explicit ShownExtents(const ZrViewport* viewport, // none: all is shown
                          Medium medium = Medium::Screen);

    // Of `whole`, which is all of the entity.
    ZrDbExtents of(const ZrDbEntity& entity, const ZrDbExtents& whole);

private:
    struct Content {
        bool isWhole = true;
        ZrDbExtents box; // in the block
    };
    enum class Layer { Shown, Off, Frozen };

    Layer layerOf(const ZrDbEntity& entity) const;
    Layer layerIn(Layer ofReference, const ZrDbEntity& entity) const;
    ZrDbExtents sizeOf(const ZrDbBlockReference& reference, const ZrDbExtents& whole, Layer layer,
                       bool& isWhole);
    const Content& contentOf(ZrDbStub* block, Layer ofReference);

    const Medium m_medium;
    const ZrViewport* m_viewport = nullptr;
    std::map<std::pair<ZrDbStub*, Layer>, Content> m_contents;
};

// As far as they are seen in the current viewport, along the user's axes.
ZrDbExtents extentsInUserSystem(const ZrDbObjectIdArray& objects);
