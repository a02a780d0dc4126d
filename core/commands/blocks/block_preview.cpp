/*
 * Makes pictures of blocks, objects and linetypes by drawing them for a moment into the current
 * viewport and reading them back. pictureOfBlock gathers the visible objects, pictureOfObjects
 * measures them, pictureOf fits them into the view and `picture` takes the image. Without a
 * current viewport the image is empty, which `save` turns into eNoExtents. The two makers of
 * files, for a block and for linetypes, both end in `save`.
 */
#include "blocks/block_preview.h"

#include <algorithm>
#include <functional>

#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/say.h"
#include "blocks/message_names.h"
#include "blocks/private/block_file.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbSortentsTable.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbSymbolTable.h"
#include "display/preview_images.h"
#include "display/ZrDisplay.h"
#include "gi/ZrGiDrawable.h"
#include "gi/ZrGiGeometry.h"
#include "gi/ZrGiSubEntityTraits.h"
#include "gi/ZrGiWorldDraw.h"
#include "graphics/renderer.h"
#include "pal/FileSystem.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "variables/system_variables.h"
#include "viewports/current_viewport.h"
#include "viewports/pview.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
using Draw = std::function<void(ZrGiWorldDraw& draw)>;

// Stands over the drawing only until its picture is made, before the next one of the window.
class Subject final : public ZrGiDrawable
{
public:
    explicit Subject(Draw draw) : m_draw(std::move(draw)) {}

private:
    bool subWorldDraw(ZrGiWorldDraw* draw) override
    {
        m_draw(*draw);
        // True says that the drawing is complete and needs no second pass for each viewport.
        return true;
    }
    Draw m_draw;
};

// As it lies in the current view.
Imvel::Image picture(const Draw& draw, int width, int height)
{
    const ZrViewport* const viewport = GetCurVP();
    ZrGiTransientManagerImp* const transients = currentTransients();
    if (!viewport || !transients || !viewport->display())
        return {};
    // Lives on the stack, while the transient manager holds its address: it must be erased before
    // this function returns.
    Subject subject(draw);
    const ZrGiTransientManager::Viewports here{viewport->windowNumber()};
    transients->addTransient(&subject, kTransientPreview, TransientOrder::Usual, here);
    // The segment exists only while the subject is a transient, so the image is fetched between
    // adding and erasing.
    const Vrel::Segment segment = transients->segmentOf(subject);
    // The preview has its own function to free it, which the pointer calls on every way out.
    const std::unique_ptr<GenericBmpPreview, void (*)(GenericBmpPreview*)> seen(
        viewport->display()->RetrieveClipboardPreviewSegmentArray(viewport->index(), &segment, 1, width,
                                                                  height, nullptr),
        DeleteGenericBmpPreviewClass);
    transients->eraseTransient(&subject, here);
    return seen ? imageOf(*seen) : Imvel::Image();
}

Zorv::ErrorStatus save(const Imvel::Image& picture, const ZrString& file)
{
    // An empty picture means there was nothing to show, or no view to show it in; no file is
    // written then.
    return picture.isEmpty()                     ? Zorv::eNoExtents
           : zr::writePng(picture, file.c_str()) ? Zorv::eOk
                                                 : Zorv::eNotSaved;
}

// From the lowest to the highest.
ZrDbObjectIdArray visibleObjectsOf(ZrDbObjectId block)
{
    ZrDbObjectIdArray objects;
    ZrDbQuickSpaceIterator each;
    if (!each.setSpace(block))
        return objects;
    do {
        const ZrDbEntity* const entity = each.impEntity();
        ZrDbExtents own;
        // Objects without extents couldn't be fitted into the view. `continue` still runs
        // nextStub() in the loop's condition, so the walk goes on.
        if (!entity || entity->visibility() != ZrDb::kVisible || entity->getGeomExtents(own) != Zorv::eOk)
            continue;
        objects.append(entity->objectId());
    } while (each.nextStub());
    const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
    ZrDbSortentsTable* order = nullptr;
    // Without a table of draw order the objects keep the order in which the block holds them. An
    // opened table must be closed again here.
    if (record && const_cast<ZrDbBlockTableRecord&>(*record).openSortentsTable(order) == Zorv::eOk) {
        order->getRelativeDrawOrder(objects);
        order->close();
    }
    return objects;
}

// Into the middle of the view and about as large: curves are as fine there as the picture needs them.
ZrGeMatrix3d intoView(const ZrDbExtents& extents, const ZrViewport& viewport)
{
    const DisplayRect& window = viewport.scale().window;
    const ZrGeVector3d size = extents.maxPoint() - extents.minPoint();
    const double largest = std::max(size.x, size.y);
    // The larger side comes to half of the window's smaller one: with objects of 4 by 2 in a
    // window of 20 by 10, the scale is 10 / 2 / 4 = 1.25 and the long side becomes 5. A single
    // point has no size and keeps scale 1, which avoids a division by zero.
    const double scale = largest > 0 ? std::min(window.width(), window.height()) / 2 / largest : 1;
    const ZrGePoint3d middle = extents.minPoint() + size / 2;
    const ZrGePoint3d place = viewport.cvdtw({window.centre().x, window.centre().y, 0});
    // The move comes first and brings the middle to `place`; the scaling about `place` then leaves
    // it there.
    return ZrGeMatrix3d::scaling(scale, place) * ZrGeMatrix3d::translation(place - middle);
}
} // namespace

Imvel::Image pictureOf(const ZrDbExtents& extents, const Draw& draw, int width, int height)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !extents.isValid())
        return {};
    // May hold its surroundings by reference, because picture() has finished drawing before it
    // returns. The push and the pop must stay a pair, or the transform would reach whatever is
    // drawn next.
    const auto drawInView = [&](ZrGiWorldDraw& context) {
        context.geometry().pushModelTransform(intoView(extents, *viewport));
        draw(context);
        context.geometry().popModelTransform();
    };
    return picture(drawInView, width, height);
}

Imvel::Image pictureOfBlock(ZrDbObjectId block, int width, int height)
{
    return pictureOfObjects(visibleObjectsOf(block), width, height);
}

Imvel::Image pictureOfObjects(const ZrDbObjectIdArray& objects, int width, int height)
{
    // Objects that can't be opened or measured add nothing. If none can, the extents stay invalid
    // and pictureOf gives an empty image.
    ZrDbExtents extents;
    for (const ZrDbObjectId id : objects)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity) {
            ZrDbExtents own;
            if (entity->getGeomExtents(own) == Zorv::eOk)
                extents.grow(own);
        }
    const auto draw = [&](ZrGiWorldDraw& context) {
        // Drawn in the order of the array, so the later ones lie over the earlier;
        // visibleObjectsOf sorts them for this.
        for (const ZrDbObjectId id : objects)
            if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity)
                context.geometry().draw(const_cast<ZrDbEntity*>(&*entity));
    };
    return pictureOf(extents, draw, width, height);
}

Zorv::ErrorStatus zredMakeBlockPreview(const ZrDbObjectId& block, const ZrString& file, int width, int height,
                                       double)
{
    // A block with no visible objects ends as eNoExtents, by way of the empty picture.
    return save(pictureOfBlock(block, width, height), file);
}

// A name may hold what can't stand in a file's.
static ZrString fileNameOf(const ZrString& linetype)
{
    ZrString name;
    // Signs that would divide a path, and control characters, become "_": "A/B" is written as
    // "A_B.png".
    for (const wchar_t each : linetype)
        name += each < L' ' || each == L'/' || each == L'\\' ? L'_' : each;
    return name + L".png";
}

int makeLinetypePreviews(const ZrString& folder, const ZrSize<int>& size)
{
    using namespace Quenlark::Zorvexa::PAL;
    const ZrViewport* const viewport = GetCurVP();
    // A missing folder is created. If that fails, or there is no drawing or view, the count is 0.
    if (!curDwg || !viewport || !(FileSystem::exists(folder) || FileSystem::create_directories(folder)))
        return 0;
    const DisplayRect& window = viewport->scale().window;
    const double middle = window.centre().y;
    // The line runs across the whole window at half its height, so its picture needs no fitting
    // and goes straight to picture().
    const ZrGePoint3d ends[] = {viewport->cvdtw({window.xMin, middle, 0}),
                                viewport->cvdtw({window.xMax, middle, 0})};
    int made = 0;
    const ZrDbObjectPointer<ZrDbSymbolTable> table(curDwg->tableId(SymbolKind::Linetype));
    for (ZrDbSymbolTableIterator at(&*table, true); !at.done(); at.step()) {
        const ZrDbObjectPointer<ZrDbLinetypeTableRecord> linetype(at.getRecordId());
        if (!linetype)
            continue;
        constexpr double patterns = 5; // along the picture
        const double length = linetype->patternLength() * activeHeader()->ltscale();
        const auto draw = [&](ZrGiWorldDraw& context) {
            context.subEntityTraits().setLineType(linetype->objectId());
            // Makes five patterns fill the width: with a window 100 wide and a pattern of length
            // 2, the scale is 100 / 5 / 2 = 10 and each pattern takes 20. LTSCALE is already in
            // `length`, so it cancels out. A continuous line has length 0 and gets scale 1.
            context.subEntityTraits().setLineTypeScale(length > 0 ? window.width() / patterns / length : 1);
            context.geometry().polyline(2, ends);
        };
        // The comparison adds 1 for a saved file and 0 for a failure, which doesn't stop the
        // others.
        made += save(picture(draw, size.cx, size.cy), folder + L"/" + fileNameOf(linetype->getName())) ==
                Zorv::eOk;
    }
    return made;
}

void makePreviewCmd()
{
    constexpr int blockSide = 256;
    const Answer kind = askWord(Message::AskPreviewKind, {.isNeeded = true});
    const bool isOfBlock = kind.is(L"Block");
    ZrString name, file;
    // The order of the tests is the order of the questions: the block's name is asked for only
    // after "Block", then the file, or the folder for linetypes. A cancelled answer ends the
    // command without a message.
    if (!kind.isOption() || (isOfBlock && askNameInLine(Message::AskBlockToShow, name).isCancelled()) ||
        !askNameInLine(isOfBlock ? Message::AskPreviewFile : Message::AskPreviewFolder, file).isGiven())
        return;
    CZrUiPathname path(file);
    // For linetypes the path is a folder and the number of files made is told, even when it is 0.
    // For a block it is one file, and only a failure is told.
    if (!isOfBlock)
        sayDone(Message::PreviewsMade, makeLinetypePreviews(path.GetFullPath(), {200, 100}));
    else if (zredMakeBlockPreview(blockNamed(name), path.GetFullPath(), blockSide, blockSide) != Zorv::eOk)
        say(Message::NoPreviewMade);
}
