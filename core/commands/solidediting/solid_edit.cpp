// SOLIDEDIT: faces, edges and whole solids, option by option.
#include <algorithm>
#include <cmath>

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
#include "input/CZrGetUserInput.h"
#include "input/keyword_question.h"
#include "input/prompts.h"
#include "input/symbol_request.h"
#include "modeler/region.h"
#include "selection/ZrEntitySelector.h"
#include "solidediting/message_names.h"
#include "solidediting/picked_parts.h"
#include "solidediting/private/kept_size.h"
#include "solidediting/private/solid_pieces.h"
#include "solidediting/solid_commands.h"
#include "undo/undo_scope.h"
#include "variables/system_variables.h"

namespace
{
class SolidEditing
{
public:
    void run()
    {
        enum Option { Face = 1, Edge, Body, Undo };
        say(Message::SolidCheckNow, L"SOLIDCHECK", getSysVarInt(L"SOLIDCHECK", 1));
        for (bool goesOn = true; goesOn;)
            switch (askKeyword(Message::AskSolidEdit, Message::SolidEditKeywords)) {
            case Face: goesOn = editFaces(); break;
            case Edge: goesOn = editEdges(); break;
            case Body: goesOn = editBodies(); break;
            case Undo: m_steps.takeBack(); break;
            default: return;
            }
    }

private:
    using Option = void (SolidEditing::*)();

    // False: the user has cancelled.
    bool menu(unsigned question, unsigned keywords, std::initializer_list<Option> options)
    {
        const int undo = static_cast<int>(options.size()) + 1;
        for (;;) {
            const int answer = askKeyword(question, keywords);
            if (answer == undo) {
                m_steps.takeBack();
            } else if (answer > 0 && answer < undo) {
                m_steps.begin();
                (this->*options.begin()[answer - 1])();
                synchZorvDisplay(true);
                if (cancel())
                    return false;
            } else {
                return answer > 0 || answer == UDStatus::Null;
            }
        }
    }

    bool editFaces()
    {
        return menu(Message::AskFaceEdit, Message::FaceEditKeywords,
                    {&SolidEditing::extrude, &SolidEditing::move, &SolidEditing::offset,
                     &SolidEditing::rotate, &SolidEditing::taper, &SolidEditing::remove,
                     &SolidEditing::copyFaces, &SolidEditing::colourFaces, &SolidEditing::changeMaterial});
    }
    bool editEdges()
    {
        return menu(Message::AskEdgeEdit, Message::EdgeEditKeywords,
                    {&SolidEditing::copyEdges, &SolidEditing::colourEdges});
    }
    bool editBodies()
    {
        return menu(Message::AskBodyEdit, Message::BodyEditKeywords,
                    {&SolidEditing::imprint, &SolidEditing::clean, &SolidEditing::separate,
                     &SolidEditing::hollow, &SolidEditing::check});
    }

    // --- What is asked ---

    static bool askAngle(unsigned question, double& angle)
    {
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.prompt(rcCoreMsg(question));
        const int answer = input.GetAngle(&angle);
        return answer == UDStatus::Value || answer == UDStatus::Null;
    }

    // World coordinates.
    static bool askTwoPoints(unsigned first, unsigned second, ZrGePoint3d& from, ZrGePoint3d& to)
    {
        ZrGePoint3d a, b;
        if (askPoint(rcCoreMsg(first), a) != UDStatus::Value ||
            askPoint(rcCoreMsg(second), b, nullptr, {}, &a) != UDStatus::Value)
            return false;
        from = inWorld(a);
        to = inWorld(b);
        return true;
    }

    static void apply(ZrDbObjectId id, const zr::ShapeResult& result, unsigned failure)
    {
        const ZrDbObjectPointer<ZrDb3dSolid> solid(id, ZrDb::kForWrite);
        if (!result.shape || !solid || solid->setShape(result.shape) != Zorv::eOk)
            say(failure);
    }
    template <class Edit> void editChosen(const Edit& edit)
    {
        const ZrDbObjectId solid = m_faces.solid();
        const std::vector<int> faces = m_faces.numbers();
        m_faces.clear();
        apply(solid, edit(*zr::shapeKernel(), shapeOfSolid(solid), faces), Message::CannotEditFaces);
    }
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
        constexpr int path = 1;
        double taper = 0, given = m_height;
        const int answer =
            chooseFaces() ? askDistance(ZrString::format(rcCoreMsg(Message::AskExtrudeHeight), m_height),
                                        given, rcCoreMsg(Message::ExtrudeFaceKeywords), {}, {}, Signed::Yes)
                          : UDStatus::Cancelled;
        if (answer == path)
            return extrudeAlongPath();
        if (answer == UDStatus::Value)
            m_height = given;
        if ((answer == UDStatus::Value || answer == UDStatus::Null) && askAngle(Message::AskTaper, taper))
            editChosen(
                [&](zr::ShapeKernel& kernel, const zr::SharedShape& solid, const std::vector<int>& faces) {
                    return kernel.withFacesExtruded(solid, faces, m_height, taper);
                });
        m_faces.clear();
    }

    // From the end that lies nearer to the first face.
    static std::unique_ptr<ZrGeCurve3d> askPath(const ZrGePoint3d& face)
    {
        EntityPick pick;
        while (ZrEntitySelector().pickEntity(pick, rcCoreMsg(Message::AskFacePath)) == UDStatus::Value) {
            const ZrDbObjectPointer<ZrDbCurve> curve(pick.entry.entity);
            ZrGeCurve3d* made = nullptr;
            ZrGePoint3d end;
            if (curve && curve->getEndPoint(end) == Zorv::eOk &&
                zrdbConvertZrDbCurveToGelibCurve(curve.object(), made) == Zorv::eOk) {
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
        const std::unique_ptr<ZrGeCurve3d> own(path.copy());
        own->transformBy(ZrGeMatrix3d::translation(area.centroid - own->startPoint()));
        const zr::ShapeResult body = kernel.swept(flat.shape, {own.get()}, {.aligns = false});
        if (!body.shape)
            return body;
        const zr::ShapeResult whole = kernel.combined(zr::Combination::Unite, solid, body.shape);
        zr::MassProperties before, after;
        const bool isWithin = whole.shape && kernel.massProperties(solid, before) == Zorv::eOk &&
                              kernel.massProperties(whole.shape, after) == Zorv::eOk &&
                              after.volume < before.volume * (1 + 1e-9);
        return isWithin ? kernel.combined(zr::Combination::Subtract, solid, body.shape) : whole;
    }

    void extrudeAlongPath()
    {
        const zr::SharedShape first = shapeOfSolid(m_faces.solid());
        const zr::ShapeResult face = zr::shapeKernel()->faceOf(first, m_faces.numbers().front());
        const std::unique_ptr<ZrGeCurve3d> path =
            face.shape ? askPath(face.shape->box().minPoint()) : nullptr;
        if (path)
            editChosen(
                [&](zr::ShapeKernel& kernel, const zr::SharedShape& solid, const std::vector<int>& faces) {
                    zr::ShapeResult result{Zorv::eOk, solid};
                    for (const int face : faces)
                        if (result.shape)
                            result = pulledAlong(kernel, result.shape, kernel.flatFace(solid, face), *path);
                    return result;
                });
        m_faces.clear();
    }

    void moveBy(const ZrGeMatrix3d& matrix)
    {
        editChosen([&](zr::ShapeKernel& kernel, const zr::SharedShape& solid, const std::vector<int>& faces) {
            return kernel.withFacesMoved(solid, faces, matrix);
        });
    }

    void move()
    {
        ZrGePoint3d from, to;
        if (chooseFaces() && askTwoPoints(Message::AskMoveFrom, Message::AskMoveTo, from, to))
            from.isEqualTo(to) ? say(Message::FaceNotMoved) : moveBy(ZrGeMatrix3d::translation(to - from));
        m_faces.clear();
    }

    void rotate()
    {
        ZrGePoint3d from, to;
        double angle = 0;
        if (chooseFaces() && askTwoPoints(Message::AskAxisStart, Message::AskAxisEnd, from, to) &&
            askAngle(Message::AskFaceAngle, angle)) {
            const bool isTurned = !from.isEqualTo(to) && std::fabs(std::remainder(angle, 2 * M_PI)) > 1e-9;
            isTurned ? moveBy(ZrGeMatrix3d::rotation(angle, to - from, from)) : say(Message::FaceNotMoved);
        }
        m_faces.clear();
    }

    void offset()
    {
        if (chooseFaces() && askSizeAnew(Message::AskOffset, m_offset, Signed::Yes))
            editChosen(
                [&](zr::ShapeKernel& kernel, const zr::SharedShape& solid, const std::vector<int>& faces) {
                    return kernel.withFacesOffset(solid, faces, m_offset);
                });
        m_faces.clear();
    }

    void taper()
    {
        ZrGePoint3d from, to;
        double angle = 0;
        if (chooseFaces() && askTwoPoints(Message::AskAxisStart, Message::AskAxisEnd, from, to) &&
            askAngle(Message::AskFaceAngle, angle) && !from.isEqualTo(to))
            editChosen(
                [&](zr::ShapeKernel& kernel, const zr::SharedShape& solid, const std::vector<int>& faces) {
                    return kernel.withFacesLeaning(solid, faces, from, to - from, angle);
                });
        m_faces.clear();
    }

    void remove()
    {
        if (chooseFaces())
            editChosen([](zr::ShapeKernel& kernel, const zr::SharedShape& solid,
                          const std::vector<int>& faces) { return kernel.withoutFaces(solid, faces); });
    }

    void copyFaces()
    {
        ZrGePoint3d from, to;
        if (chooseFaces() && askTwoPoints(Message::AskMoveFrom, Message::AskMoveTo, from, to))
            for (const int face : m_faces.numbers()) {
                const zr::ShapeResult flat = zr::shapeKernel()->flatFace(shapeOfSolid(m_faces.solid()), face);
                auto copy = std::make_unique<ZrDbRegion>();
                if (!flat.shape || copy->setShape(flat.shape) != Zorv::eOk)
                    say(Message::CannotEditFaces);
                else
                    add(std::move(copy), to - from);
            }
        m_faces.clear();
    }

    static void add(std::unique_ptr<ZrDbEntity> copy, const ZrGeVector3d& way)
    {
        copy->setDatabaseDefaults();
        copy->transformBy(ZrGeMatrix3d::translation(way));
        addToDrawing(std::move(copy));
    }

    void copyEdges()
    {
        ChosenParts edges(PartKind::Edge);
        ZrGePoint3d from, to;
        if (!chooseParts(edges, PartKind::Edge, Message::AskEdgesToCopy) ||
            !askTwoPoints(Message::AskMoveFrom, Message::AskMoveTo, from, to))
            return;
        const zr::SharedShape shape = shapeOfSolid(edges.solid());
        for (const int edge : edges.numbers())
            if (const std::unique_ptr<ZrGeCurve3d> curve = shape->edgeCurve(edge)) {
                ZrDbCurve* copy = nullptr;
                if (zrdbConvertGelibCurveToZrDbCurve(*curve, copy) == Zorv::eOk)
                    add(std::unique_ptr<ZrDbEntity>(copy), to - from);
            }
    }

    // --- Looks ---

    static std::optional<ZrCmColor> askColour(unsigned question)
    {
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        const ZrCmColor current = curDwg->cecolor();
        input.GetColorPromptHelper(rcCoreMsg(question), &current, false);
        ZrCmColor colour;
        const int answer = input.GetColor(ColourChoice::ByBlock | ColourChoice::ByLayer, colour);
        return answer == UDStatus::Value  ? std::optional(colour)
               : answer == UDStatus::Null ? std::optional(current)
                                          : std::nullopt;
    }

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
            CZrGetUserInput input(InputControl::AllowNull, nullptr);
            input.prompt(rcCoreMsg(Message::AskFaceMaterial));
            ZrString name;
            ZrDbObjectId material;
            if (getMaterial(input, name, material, curDwg) == UDStatus::Value)
                changeLooks(m_faces, zr::PartLook::Face,
                            [&](zr::PartLook& look) { look.material = material; });
        }
        m_faces.clear();
    }

    // --- Solids ---

    static ZrDbObjectId askBody() { return pickBody(rcCoreMsg(Message::AskBody)); }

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
        chooseParts(open, PartKind::Face, Message::AskOpenFaces);
        const std::vector<int> faces = open.solid() == solid ? open.numbers() : std::vector<int>();
        open.clear();
        if (askSizeAnew(Message::AskThickness, m_thickness))
            apply(solid, zr::shapeKernel()->hollowed(shapeOfSolid(solid), faces, m_thickness),
                  Message::CannotHollow);
    }

    void check()
    {
        if (const ZrDbObjectId solid = askBody(); !solid.isNull())
            say(zr::shapeKernel()->isValid(shapeOfSolid(solid)) ? Message::SolidIsSound
                                                                : Message::SolidIsUnsound);
    }

    ChosenParts m_faces{PartKind::Face};
    UndoSteps m_steps;
    double m_height = 1, m_offset = 1, m_thickness = 1;
};
} // namespace

void solidEditCommand()
{
    SolidEditing().run();
}
