// SOLIDEDIT: faces, edges and whole solids, option by option.
#include <algorithm>
#include <cmath>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "database/coordinates.h"
#include "database/curve_conversion.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "display/display_queue.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "geometry/matrices.h"
#include "modeler/placed_parts.h"
#include "modeler/region.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "requests/prompts.h"
#include "selection/ZrEntitySelector.h"
#include "solidediting/message_names.h"
#include "solidediting/picked_parts.h"
#include "solidediting/private/face_input.h"
#include "solidediting/private/kept_size.h"
#include "solidediting/private/solid_pieces.h"
#include "solidediting/solid_commands.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"

namespace
{
// Runs the dialogue on two levels: run() asks for faces, edges or bodies, and menu() then carries
// out one option after another until the user leaves. Most options that reshape a solid take a new
// shape from the kernel and put it back through apply(). The face options share m_faces and leave
// it empty when they end; edges, and the open faces of a shell, are chosen into lists of their
// own.
class SolidEditing
{
public:
    // A submenu left by eXit returns true, so this question comes again. A cancelled submenu
    // returns false and ends the command, as does any answer here other than the four words.
    void run()
    {
        say(Message::SolidCheckNow, L"SOLIDCHECK", getSysVarInt(L"SOLIDCHECK"));
        for (bool goesOn = true; goesOn;) {
            const Answer answer = askWord(Message::AskSolidEdit, {.byDefault = L"eXit"});
            if (answer.is(L"Undo"))
                takeBack();
            else
                goesOn = answer.is(L"Face")   ? editFaces()
                         : answer.is(L"Edge") ? editEdges()
                         : answer.is(L"Body") ? editBodies()
                                              : false;
        }
    }

private:
    // One row of a submenu: the word that the user may answer, and the method that it starts on
    // this object.
    struct Option {
        const wchar_t* option;
        void (SolidEditing::*run)();
    };

    // Serves both levels, as they share m_steps: what was done in one submenu can still be taken
    // back from the outer question or from another submenu.
    void takeBack()
    {
        if (!m_steps.takeBack())
            say(Message::NothingToTakeBack);
    }

    // False: the user has cancelled.
    template <std::size_t count> bool menu(unsigned question, const Option (&options)[count])
    {
        for (;;) {
            const Answer answer = askWord(question, {.byDefault = L"eXit"});
            if (answer.is(L"Undo")) {
                takeBack();
                // Asks again without begin(), so that taking back does not open a step itself.
                continue;
            }
            // No row fits eXit or a cancelled question; only the latter must end the outer loop
            // too.
            const Option* const chosen = answer.rowIn(options);
            if (!chosen)
                return !answer.isCancelled();
            // Must come before the option runs, so that its changes fall into a step of their own.
            m_steps.begin();
            (this->*chosen->run)();
            synchZorvDisplay(true);
            // Options return nothing, so a cancel during one of them is noticed only here.
            if (cancel())
                return false;
        }
    }

    bool editFaces()
    {
        return menu(Message::AskFaceEdit, {{L"Extrude", &SolidEditing::extrude},
                                           {L"Move", &SolidEditing::move},
                                           {L"Offset", &SolidEditing::offset},
                                           {L"Rotate", &SolidEditing::rotate},
                                           {L"Taper", &SolidEditing::taper},
                                           {L"Delete", &SolidEditing::remove},
                                           {L"Copy", &SolidEditing::copyFaces},
                                           {L"coLor", &SolidEditing::colourFaces},
                                           {L"mAterial", &SolidEditing::changeMaterial}});
    }
    bool editEdges()
    {
        return menu(Message::AskEdgeEdit,
                    {{L"Copy", &SolidEditing::copyEdges}, {L"coLor", &SolidEditing::colourEdges}});
    }
    bool editBodies()
    {
        return menu(Message::AskBodyEdit, {{L"Imprint", &SolidEditing::imprint},
                                           {L"cLean", &SolidEditing::clean},
                                           {L"seParate", &SolidEditing::separate},
                                           {L"Shell", &SolidEditing::hollow},
                                           {L"Check", &SolidEditing::check}});
    }

    // --- What is asked ---

    static void apply(ZrDbObjectId id, const zr::ShapeResult& result, FailureText failure)
    {
        // The tests run in this order so that a failed result never reaches setShape() and the
        // solid keeps its old shape.
        const ZrDbObjectPointer<ZrDb3dSolid> solid(id, ZrDb::kForWrite);
        if (result.shape && solid && solid->setShape(result.shape) == Zorv::eOk)
            return;
        // With a shape at hand, it was the opening or setShape() that failed. That passes as
        // eNoSuchShape, for which tellFailure() adds no reason; otherwise the kernel's own status
        // is told.
        tellFailure(failure, result.shape ? Zorv::eNoSuchShape : result.status);
    }
    static void tellFailure(FailureText failure, Zorv::ErrorStatus reason)
    {
        say(failure);
        if (reason == Zorv::eStopped)
            say(Message::TakesTooLong);
        else if (reason != Zorv::eNoSuchShape) // which tells nothing more
            aprintf(L"%s\n", zorvErrorStatusText(reason));
    }
    // Runs one kernel edit on the chosen faces. The edit gets the solid's present shape and face
    // numbers that count within that shape, and returns the new shape or a status.
    template <class Edit> void editChosen(const Edit& edit)
    {
        // Solid and numbers are copied out first, as clear() empties the choice before the edit
        // uses them. The numbers belong to the shape that is about to be replaced, so the choice
        // must not outlive it.
        const ZrDbObjectId solid = m_faces.solid();
        const std::vector<int> faces = m_faces.numbers();
        m_faces.clear();
        apply(solid, edit(*zr::shapeKernel(), shapeOfSolid(solid), faces), Message::CannotEditFaces);
    }
    // True only with a finished choice. Otherwise the list is emptied again, so callers may return
    // at once.
    bool chooseFaces()
    {
        m_faces.clear();
        const bool isDone = chooseParts(m_faces, PartKind::Face, Message::AskFaces);
        if (!isDone)
            m_faces.clear();
        return isDone;
    }

    // --- Faces ---

    void extrude()
    {
        if (!chooseFaces())
            return m_faces.clear();
        // m_height is both the default and the place for the answer, so a second extrusion in the
        // same command offers the height of the first.
        const Answer answer =
            askDistance(Message::AskExtrudeHeight, m_height, {.byDefault = m_height, .notZero = true});
        // Has to be looked at before isGiven(): a path replaces both height and taper.
        if (answer.is(L"Path"))
            return extrudeAlongPath();
        double taper = 0;
        if (answer.isGiven() &&
            askAngle(Message::AskTaper, taper, {.kind = AngleKind::Slope, .byDefault = 0}).isGiven())
            editChosen(
                [&](zr::ShapeKernel& kernel, const zr::SharedShape& solid, const std::vector<int>& faces) {
                    return kernel.withFacesExtruded(solid, faces, m_height, taper);
                });
        // Needed for the ways out on which editChosen() was not reached, such as a cancelled
        // height.
        m_faces.clear();
    }

    // From the end that lies nearer to the first face.
    static std::unique_ptr<ZrGeCurve3d> askPath(const ZrGePoint3d& face)
    {
        EntityPick pick;
        // Asks again after an object that cannot serve as a path, and gives up with null once no
        // object is given.
        while (askObject(Message::AskFacePath, pick, {.isChanged = false}).isGiven()) {
            const ZrDbObjectPointer<ZrDbCurve> curve(pick.entry.entity);
            ZrGeCurve3d* made = nullptr;
            ZrGePoint3d end;
            if (curve && curve->getEndPoint(end) == Zorv::eOk &&
                zrdbConvertZrDbCurveToGelibCurve(curve.object(), made) == Zorv::eOk) {
                // With the face's point at (0,0,0) and a path from (0,0,10) to (0,0,1), the end is
                // nearer, 1 against 10, so the path is turned round to start at (0,0,1).
                if (face.distanceTo(made->endPoint()) < face.distanceTo(made->startPoint()))
                    made->reverse();
                return std::unique_ptr<ZrGeCurve3d>(made);
            }
            say(Message::NoFacePath);
        }
        return nullptr;
    }

    // What leads into the solid becomes a hollow.
    static zr::ShapeResult pulledAlong(zr::ShapeKernel& kernel, const zr::SharedShape& solid,
                                       const zr::ShapeResult& flat, const ZrGeCurve3d& path)
    {
        zr::AreaProperties area;
        if (!flat.shape || kernel.areaProperties(flat.shape, area) != Zorv::eOk)
            return flat;
        // A copy, because the same path serves each chosen face and has to be shifted to each
        // one's centroid.
        const std::unique_ptr<ZrGeCurve3d> own(path.copy());
        own->transformBy(ZrGeMatrix3d::translation(area.centroid - own->startPoint()));
        const zr::ShapeResult body = kernel.swept(flat.shape, {{own.get()}}, {.aligns = false});
        if (!body.shape)
            return body;
        const zr::ShapeResult whole = kernel.combined(zr::Combination::Unite, solid, body.shape);
        zr::MassProperties before, after;
        // If uniting adds no volume, the swept body lies inside the solid. For a solid of 1000 the
        // limit is 1000.000001: a body within leaves 1000 and is cut out, one that adds 50 gives
        // 1050 and stays united. The margin takes up rounding. A path that only partly runs inside
        // adds volume too, and so unites.
        const bool isWithin = whole.shape && kernel.massProperties(solid, before) == Zorv::eOk &&
                              kernel.massProperties(whole.shape, after) == Zorv::eOk &&
                              after.volume < before.volume * (1 + 1e-9);
        return isWithin ? kernel.combined(zr::Combination::Subtract, solid, body.shape) : whole;
    }

    // Goes on from extrude() with the faces already chosen; front() needs at least one.
    void extrudeAlongPath()
    {
        const zr::SharedShape first = shapeOfSolid(m_faces.solid());
        const zr::ShapeResult face = zr::shapeKernel()->faceOf(first, m_faces.numbers().front());
        // The lowest corner of the first face's box stands for the face when the nearer end of the
        // path is sought.
        const std::unique_ptr<ZrGeCurve3d> path =
            face.shape ? askPath(face.shape->box().minPoint()) : nullptr;
        if (path)
            editChosen(
                [&](zr::ShapeKernel& kernel, const zr::SharedShape& solid, const std::vector<int>& faces) {
                    // The result grows from face to face, but each flat face is taken from the
                    // untouched solid, since the numbers count its faces and not those of the
                    // changed shape. After a failure the other faces are skipped, and apply() then
                    // leaves the solid as it was.
                    zr::ShapeResult result{Zorv::eOk, solid};
                    for (const int face : faces)
                        if (result.shape)
                            result = pulledAlong(kernel, result.shape, kernel.flatFace(solid, face), *path);
                    return result;
                });
        m_faces.clear();
    }

    // Shared by move() and rotate(), which differ only in the matrix. Both turn away a matrix
    // without effect beforehand.
    void moveBy(const ZrGeMatrix3d& matrix)
    {
        editChosen([&](zr::ShapeKernel& kernel, const zr::SharedShape& solid, const std::vector<int>& faces) {
            return kernel.withFacesMoved(solid, faces, matrix);
        });
    }

    // Its neighbours stay in their places: what of the way runs along the faces changes nothing.
    void move()
    {
        if (const auto way = chooseFaces() ? askFaceWay() : std::nullopt) {
            // For one flat face square to Z, a way of (5,0,0) runs wholly along it, nothing is
            // left over and the user is told so. Of (5,0,3), (0,0,3) is left, so the face moves,
            // and by the whole way.
            const ZrGeVector3d along =
                zr::wayAlongFaces(*shapeOfSolid(m_faces.solid()), m_faces.numbers(), *way);
            (*way - along).isZeroLength() ? say(Message::FaceNotMoved)
                                          : moveBy(ZrGeMatrix3d::translation(*way));
        }
        m_faces.clear();
    }

    // A turn that comes out as the identity is reported instead of being sent through the kernel.
    void rotate()
    {
        if (const auto turn = chooseFaces() ? askFaceTurn() : std::nullopt) {
            turn->isEqualTo(ZrGeMatrix3d::kIdentity) ? say(Message::FaceNotMoved) : moveBy(*turn);
        }
        m_faces.clear();
    }

    void offset()
    {
        // The shape goes along with the question, and m_offset takes the answer that the edit
        // below reads.
        if (chooseFaces() && askFaceOffset(*shapeOfSolid(m_faces.solid()), m_offset))
            editChosen(
                [&](zr::ShapeKernel& kernel, const zr::SharedShape& solid, const std::vector<int>& faces) {
                    return kernel.withFacesOffset(solid, faces, m_offset);
                });
        m_faces.clear();
    }

    void taper()
    {
        // The questions come only after a finished choice. Without one, or without an answer, the
        // optional is empty and the solid stays untouched.
        if (const auto taper = chooseFaces() ? askFaceTaper() : std::nullopt) {
            editChosen(
                [&](zr::ShapeKernel& kernel, const zr::SharedShape& solid, const std::vector<int>& faces) {
                    return kernel.withFacesLeaning(solid, faces, taper->base, taper->direction, taper->angle);
                });
        }
        m_faces.clear();
    }

    // The solid itself knows which of its pieces and fillets can stay.
    void remove()
    {
        if (!chooseFaces())
            return;
        ZrArray<ZrDbFullSubentPath> faces;
        // Face numbers here start at 0, those in a subentity path at 1: face 0 becomes 1.
        for (const int face : m_faces.numbers())
            faces.append(ZrDbFullSubentPath(m_faces.solid(), {ZrDb::kFaceSubentType, face + 1}));
        // Opened while m_faces still names the solid; the paths above hold what is needed after
        // clear().
        const ZrDbObjectPointer<ZrDb3dSolid> solid(m_faces.solid(), ZrDb::kForWrite);
        m_faces.clear();
        // If the solid could not be opened, the reason for that is told in place of the deletion's
        // status.
        const Zorv::ErrorStatus status = solid ? solid->deleteSubentPaths(faces) : solid.openStatus();
        if (status != Zorv::eOk)
            tellFailure(Message::CannotEditFaces, status);
    }

    void copyFaces()
    {
        if (const auto way = chooseFaces() ? askFaceWay() : std::nullopt)
            for (const int face : m_faces.numbers()) {
                // Opened for reading only, as the solid itself does not change. A face that cannot
                // be copied is reported, and the others still get their copies.
                const ZrDbObjectPointer<ZrDb3dSolid> solid(m_faces.solid());
                if (auto copy = solid ? solid->copyOfFace(face) : nullptr)
                    add(std::move(copy), *way);
                else
                    say(Message::CannotEditFaces);
            }
        m_faces.clear();
    }

    // Takes over the copy. It is moved before it enters the drawing, so one that cannot be moved
    // is simply dropped with its pointer.
    static void add(std::unique_ptr<ZrDbEntity> copy, const ZrGeVector3d& way)
    {
        copy->setDatabaseDefaults();
        if (copy->transformBy(ZrGeMatrix3d::translation(way)) == Zorv::eOk)
            addToDrawing(std::move(copy));
        else
            say(Message::CannotEditFaces);
    }

    void copyEdges()
    {
        // A list of its own for edges; m_faces holds faces only.
        ChosenParts edges(PartKind::Edge);
        const auto way =
            chooseParts(edges, PartKind::Edge, Message::AskEdgesToCopy) ? askFaceWay() : std::nullopt;
        if (!way)
            return;
        const zr::SharedShape shape = shapeOfSolid(edges.solid());
        for (const int edge : edges.numbers())
            if (const std::unique_ptr<ZrGeCurve3d> curve = shape->edgeCurve(edge)) {
                ZrDbCurve* copy = nullptr;
                // The conversion returns a bare pointer, which is wrapped at once so that add()
                // owns the new curve.
                if (zrdbConvertGelibCurveToZrDbCurve(*curve, copy) == Zorv::eOk)
                    add(std::unique_ptr<ZrDbEntity>(copy), *way);
            }
    }

    // --- Looks ---

    static std::optional<ZrCmColor> askColour(unsigned question)
    {
        // The question starts from the drawing's current colour. The :: is needed, as this method
        // hides the function of the same name.
        ZrCmColor colour = curDwg->cecolor();
        return ::askColour(question, colour).isGiven() ? std::optional(colour) : std::nullopt;
    }

    // Changes the looks of the chosen parts on one copy of the list and sets it back once, after
    // the last part. The kind has to match the parts, since faces and edges are numbered apart.
    template <class Change>
    static void changeLooks(ChosenParts& parts, zr::PartLook::Kind kind, const Change& change)
    {
        const ZrDbObjectPointer<ZrDb3dSolid> solid(parts.solid(), ZrDb::kForWrite);
        zr::PartLooks looks = solid ? solid->partLooks() : zr::PartLooks();
        for (const int number : parts.numbers())
            change(zr::lookFor(looks, kind, number));
        if (solid)
            solid->setPartLooks(looks);
    }

    void colourFaces()
    {
        if (chooseFaces())
            if (const auto colour = askColour(Message::AskFaceColour))
                changeLooks(m_faces, zr::PartLook::Face,
                            [&](zr::PartLook& look) { look.colour = colour->entityColor(); });
        m_faces.clear();
    }

    void colourEdges()
    {
        ChosenParts edges(PartKind::Edge);
        if (chooseParts(edges, PartKind::Edge, Message::AskEdgesToColour))
            if (const auto colour = askColour(Message::AskEdgeColour))
                changeLooks(edges, zr::PartLook::Edge,
                            [&](zr::PartLook& look) { look.colour = colour->entityColor(); });
    }

    void changeMaterial()
    {
        if (chooseFaces()) {
            // Set only when askMaterial() succeeds, and not used otherwise.
            ZrDbObjectId material;
            if (askMaterial(Message::AskFaceMaterial, {}, material))
                changeLooks(m_faces, zr::PartLook::Face,
                            [&](zr::PartLook& look) { look.material = material; });
        }
        m_faces.clear();
    }

    // --- Solids ---

    static ZrDbObjectId askBody() { return pickBody(Message::AskBody); }

    void imprint() { imprintCommand(); }

    void clean()
    {
        if (const ZrDbObjectId solid = askBody(); !solid.isNull())
            apply(solid, zr::shapeKernel()->cleaned(shapeOfSolid(solid)), Message::CannotEditFaces);
    }

    void separate()
    {
        const ZrDbObjectId id = askBody();
        if (id.isNull())
            return;
        // Asked of the kernel first, so that a solid in one piece is told apart from one that
        // could not be parted.
        const std::vector<zr::SharedShape> pieces = zr::shapeKernel()->pieces(shapeOfSolid(id));
        if (pieces.size() < 2)
            return say(Message::SolidIsWhole);
        if (partSolid(id, pieces).empty())
            say(Message::CannotSeparate);
    }

    void hollow()
    {
        const ZrDbObjectId solid = askBody();
        ChosenParts open(PartKind::Face);
        if (solid.isNull())
            return;
        // Choosing no faces is allowed and gives a hollow without openings; only a cancel ends the
        // option.
        if (!chooseParts(open, PartKind::Face, Message::AskOpenFaces, solid) && cancel())
            return;
        // Face numbers mean something only within their own solid, so those of another are left
        // out.
        const std::vector<int> faces = open.solid() == solid ? open.numbers() : std::vector<int>();
        open.clear();
        if (askSizeAnew(Message::AskThickness, m_thickness, Sign::Any))
            apply(solid, zr::shapeKernel()->hollowed(shapeOfSolid(solid), faces, m_thickness),
                  Message::CannotHollow);
    }

    // Only reads the shape; the solid is not opened for writing.
    void check()
    {
        if (const ZrDbObjectId solid = askBody(); !solid.isNull())
            say(zr::shapeKernel()->isValid(shapeOfSolid(solid)) ? Message::SolidIsSound
                                                                : Message::SolidIsUnsound);
    }

    // Filled by chooseFaces(), and meant to be empty between options.
    ChosenParts m_faces{PartKind::Face};
    UndoSteps m_steps;
    // Sizes that last from one option to the next within a command.
    double m_height = 1, m_offset = 1, m_thickness = 1;
};
} // namespace

void solidEditCommand()
{
    // A new object for each command, so the sizes start at 1 and the steps start afresh.
    SolidEditing().run();
}
