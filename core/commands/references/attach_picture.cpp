/*
 * Attaches a picture or a page of a document to the current drawing. Both commands ask for a file
 * and hand it to attach(), which settles the page, finds or makes the definition and lets
 * placePicture ask for position, size and rotation. The place is first worked out in a flat
 * system, one unit wide for pictures and in paper size for pages, and is then scaled, turned and
 * moved into the world. A new definition is erased again if nothing gets placed.
 */
#include "references/attach_picture.h"

#include <cmath>
#include <map>
#include <memory>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/say.h"
#include "application/shown_space.h"
#include "blocks/block_units.h"
#include "database/classic_print.h"
#include "database/classic_text.h"
#include "database/external_references.h"
#include "database/open_objects.h"
#include "database/xref/references.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImageDefinition.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "hostui/file_requests.h"
#include "imaging/jpeg.h"
#include "imaging/pages.h"
#include "imaging/resolution.h"
#include "pal/FileSystem.h"
#include "questions/questions.h"
#include "references/message_names.h"
#include "references/missing_files.h"
#include "references/private/change_paths.h"
#include "references/save_paths.h"
#include "regeneration/draw_order.h"
#include "runtime/file_names.h"
#include "throat/command_state.h"
#include "variables/system_variables.h"

namespace
{

// An empty description joins its ending to the kind before.
struct Kinds {
    const wchar_t* endings;
    // Also the key under which askFile remembers the last file, so kinds with the same number
    // would share it.
    unsigned descriptions;
};
// Both accept the same endings, in another order. What is attached therefore depends on the file
// chosen, not on the command.
constexpr Kinds pictures{L"png;jpg;jpeg;tif;tiff;bmp;pdf", Message::KindsOfPictures},
    pages{L"pdf;png;jpg;jpeg;tif;tiff;bmp", Message::KindsOfPages};

// As typed it counts from the current folder.
ZrString fileOf(const ZrString& name)
{
    // The current folder goes before the host's own search. A file that zrdbIsStandIn recognises
    // counts as not found.
    if (ZrString here = zr::fileIn(Quenlark::Zorvexa::PAL::FileSystem::current_path(), name); !here.empty())
        return here;
    wchar_t found[4096];
    return zrdbHostApplicationServices()->findFile(found, static_cast<int>(std::size(found)), name, curDwg,
                                                   ZrDbHostApplicationServices::kPicture) == Zorv::eOk &&
                   !zrdbIsStandIn(found, name, zr::folderOf(curDwg->getFilename()))
               ? ZrString(found)
               : ZrString();
}

// Phones store their photographs as the chip lay, and note how to turn them. Upright, and one unit wide.
ZrDbImage::Place uprightPlace(double width, double height, int turn)
{
    // With 4000 by 3000 pixels and a way of row (0, -1) and up (1, 0), the unit is 1/3000, the row
    // becomes (0, -1.33) and up (1, 0). The box is then 1 wide and 1.33 high, and a corner of x 0
    // and y 1 puts the origin at (0, 1.33), from where the rows run down.
    const zr::PhotoTurn& way = zr::photoTurn(turn);
    const double unit = 1 / (way.rowX ? width : height);
    const ZrGeVector3d row = ZrGeVector3d(way.rowX, way.rowY, 0) * width * unit,
                       up = ZrGeVector3d(way.upX, way.upY, 0) * height * unit;
    const ZrGeVector3d size(std::fabs(row.x + up.x), std::fabs(row.y + up.y), 0);
    return {{way.x * size.x, way.y * size.y, 0}, row, up};
}

// In units of the drawing, or of the sheet.
double inchOfPaper()
{
    // In a drawing in metres with a sheet in millimetres, an inch is 0.0254 and the sheet's unit
    // 0.001, which gives 25.4. Without a unit of the sheet the divisor stays 1.
    constexpr int inches = 1; // among the units of INSUNITS
    double inch = 1, sheetUnit = 1;
    zredGetUnitsConversion(inches, inch);
    if (const int units = unitOfSheet())
        zredGetUnitsConversion(units, sheetUnit);
    return inch / sheetUnit;
}

// Pages are as large as on paper.
ZrDbImage::Place usualPlace(const ZrDbImageDefinition& definition)
{
    if (!definition.isKindOf(ZrDbUnderlayDefinition::desc())) {
        const zr::PictureHead head = zr::readPictureHead(definition.getActiveFileName());
        // A turn kept in the definition goes before the one noted in the file; 0 means that it has
        // none.
        return uprightPlace(definition.width(), definition.height() * head.rowHeight,
                            definition.turn() ? definition.turn() : head.turn);
    }
    constexpr double pointsInInch = 72;
    // A page 612 points wide, with a page unit of 1, becomes 612 / 72 = 8.5 in a drawing in inches
    // and 215.9 in one in millimetres.
    const double unit =
        inchOfPaper() / pointsInInch * zr::unitOfPage(definition.getActiveFileName(), zr::pageOf(definition));
    return {{}, {definition.width() * unit, 0, 0}, {0, definition.height() * unit, 0}};
}

// A scan is as wide as its paper was.
double usualWidth(const ZrDbImageDefinition& picture, const ZrDbImage::Place& oneWide)
{
    const double dots = zr::readPictureHead(picture.getActiveFileName()).dotsInInch;
    // Dividing by the length of the row gives the pixels across the upright picture: 4000 / 1 when
    // it isn't turned, 4000 / 1.33 = 3000 when it lies on its side. At 300 dots in an inch those
    // 3000 are 10 inches. Without a resolution the width is 1.
    const double across = picture.width() / oneWide.u.length(); // pixels
    return dots > 0 ? across / dots * inchOfPaper() : 1;
}

// One draws over them. Pictures that are there already lie lower still.
void layBeneathDrawing(ZrDbObjectId picture)
{
    // The new picture is in the drawing already, but is passed over like the other images. It goes
    // right below the first entity that is none; if there are only images, nothing is moved.
    for (ZrDbStub* const stub : entitiesInDrawOrder(workedSpaceId()))
        if (const ZrDbObjectPointer<ZrDbEntity> lowest(stub); lowest && !ZrDbImage::cast(&*lowest)) {
            zredDrawOrderInherit(stub, {picture}, DrawOrderPlace::Below);
            return;
        }
}

// How large a page or a scan is on paper says nothing to a drawing that has no unit.
void tellGuessedSize()
{
    ZrString unit;
    if (!curDwg->insunits() && !unitOfSheet() &&
        zredGetUnitsValueString(getSysVarInt(L"INSUNITSDEFTARGET"), unit) == Zorv::eOk)
        sayLoss(Message::PaperSizeIsGuessed, unit.makeLower());
}

bool placePicture(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbImageDefinition> definition(id);
    if (!definition)
        return false;
    const ZrDbImage::Place usual = usualPlace(*definition);
    LocalPoint position;
    const bool isPage = definition->isKindOf(ZrDbUnderlayDefinition::desc());
    const double usualFactor = isPage ? 1 : usualWidth(*definition, usual);
    double factor = usualFactor, angle = angleInPlane(0);
    // Takes position, factor and angle by reference, so each preview shows the answers as they
    // stand, and the last call makes the final entity.
    const auto picture = [&]() -> std::unique_ptr<ZrDbEntity> {
        std::unique_ptr<ZrDbImage> made;
        if (isPage)
            made = std::make_unique<ZrDbPdfReference>();
        else
            made = std::make_unique<ZrDbRasterImage>();
        made->setDefinitionId(id);
        // While the user still points, the factor may be 0, which would flatten the picture.
        const double size = factor > 0 ? factor : 1;
        const ZrGeVector3d normal = planeNormal();
        const ZrGeMatrix3d toWorld =
            ZrGeMatrix3d::rotation(angle, normal) * ZrGeMatrix3d::planeToWorld(normal);
        // The origin is scaled and turned as well, since it is the offset of the first corner from
        // the point given.
        made->setPlace({inWorld(position) + toWorld * usual.origin.asVector() * size,
                        toWorld * usual.u * size, toWorld * usual.v * size});
        return made;
    };
    // The questions come in this order because size and angle are measured from the position. The
    // first one given up ends the chain, and nothing has been added yet.
    if (!askPoint(Message::AskPicturePlace, position, {.preview = picture}).isGiven() ||
        !askDistance(isPage ? Message::AskPageScale : Message::AskPictureWidth, factor,
                     {.byDefault = usualFactor,
                      .notZero = true,
                      .notNegative = true,
                      .from = position,
                      .preview = picture,
                      .isFactor = isPage})
             .isGiven() ||
        !askAngle(Message::AskPictureRotation, angle,
                  {.kind = AngleKind::Direction, .byDefault = angle, .from = position, .preview = picture})
             .isGiven())
        return false;
    std::unique_ptr<ZrDbEntity> made = picture();
    // The pointer is moved away in the next step, so the reference is taken before, and is used
    // only if the adding succeeded.
    const ZrDbEntity& placed = *made; // the drawing's from now on
    if (!addToDrawing(std::move(made)))
        return false;
    layBeneathDrawing(placed.objectId());
    // The size rests on a guessed unit for pages, and for pictures whose width came from their
    // resolution and was accepted. A width of the user's own needs no notice.
    if (isPage || (usualFactor != 1 && factor == usualFactor))
        tellGuessedSize();
    return true;
}

} // namespace

static ZrString askFile(unsigned title, unsigned question, const Kinds& kinds)
{
    // Remembered until the program ends, and only set once a file was really found.
    static std::map<unsigned, ZrString> lastOfKind;
    ZrString& last = lastOfKind[kinds.descriptions];
    ZrString name;
    if (askFileName(rcCoreMsg(title), last, kinds.endings, FileRequest::ForOpening, rcCoreMsg(question),
                    nullptr, name, nullptr, nullptr, nullptr,
                    rcCoreMsg(kinds.descriptions)) != FileRequest::Given)
        return {};
    ZrString file = fileOf(name);
    if (file.empty()) {
        say(Message::PathNotFound, name);
        return file;
    }
    tellIfOtherIsBeside(name, file);
    last = file;
    return file;
}

ZrString askPictureFile(unsigned title, unsigned question)
{
    return askFile(title, question, pictures);
}

// 0: cancelled.
static int askPage(const ZrString& file)
{
    for (int page = 1;;) {
        if (!askInteger(Message::AskPage, page, {.byDefault = 1, .least = 1, .most = 100'000}).isGiven())
            return 0;
        // In a file of three pages, 5 is refused and asked again. Page 1 is taken unseen, and so
        // is any page if not even the file itself can be shown; attach then tells that there is no
        // picture.
        if (page == 1 || zr::shownPicture({file, page}) || !zr::shownPicture({file}))
            return page;
        say(Message::NoSuchPage, page);
    }
}

static void attach(const ZrString& file)
{
    const int page = file.empty() ? 0 : zr::isPagesFile(file) ? askPage(file) : 1;
    if (page == 0)
        return;
    // Must be asked before definitionOf, after which the definition exists in either case.
    const bool isNew = zr::findDefinition(*curDwg, file, page).isNull();
    const ZrDbObjectId definition = zr::definitionOf(*curDwg, file, page);
    if (definition.isNull()) {
        say(Message::NoPictureInFile, file);
        return;
    }
    if (isNew)
        storePicturePath(definition, file);
    if (const int sheets = zr::readPictureHead(file).sheets; sheets > 1)
        sayLoss(Message::OnlyFirstSheetIsShown, sheets);
    // A definition that was there before may be in use elsewhere, so only one made by this call is
    // erased.
    if (!placePicture(definition) && isNew)
        if (const ZrDbObjectPointer<ZrDbObject> unused(definition, ZrDb::kForWrite); unused)
            unused->erase();
}

void attachPicture()
{
    attach(askPictureFile(Message::AttachPictureTitle, Message::AskPictureToAttach));
}

void attachPdfPage()
{
    attach(askFile(Message::AttachPagesTitle, Message::AskPagesToAttach, pages));
}
