// SURFEXTRACTCURVE: lines that show how a face is bent, and curves drawn on it.
#include <numeric>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "drawing/new_curves.h"
#include "geometry/curves3d.h"
#include "input/ZrEdOsnapDisabler.h"
#include "questions/questions.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "solidediting/message_names.h"
#include "solidediting/picked_parts.h"
#include "solidediting/private/made_curves.h"
#include "solidediting/solid_commands.h"

namespace
{
bool isChained = false; // whether lines go on into the next face; stays from one run to the next

using Objects = std::vector<ZrDbObjectId>;

// Empty: cancelled.
Objects askBodies()
{
    ZrEntitySelectorPrompts prompts;
    prompts.firstPrompt = rcCoreMsg(Message::AskObjectsWithFaces);
    for (;;) {
        Objects objects;
        ZrEidSelHandler selector;
        if (selector.MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForReading, prompts) > 0) {
            for (const ent_id& each : documentSelections()->previous)
                if (hasFaces(each.entity, FacesOf::SurfacesToo))
                    objects.push_back(each.entity);
        } else if (selector.promptStatus() == Zorv::eCancel) {
            return objects;
        }
        if (!objects.empty())
            return objects;
        say(Message::NoFacesSelected);
    }
}

// Lines through the places that the user shows, as many as he likes.
class Isolines
{
public:
    explicit Isolines(const Objects& objects) : m_objects(objects) {}

    enum class End { Done, SplineWanted };
    End run()
    {
        for (;;) {
            say(m_isUFixed ? Message::DirectionU : Message::DirectionV);
            LocalPoint point;
            const auto first = [&] {
                std::vector<Curve> lines = through(point.numbers());
                return lines.empty() ? nullptr : std::move(lines.front());
            };
            const Answer answer = askPoint(Message::AskIsolinePlace, point, {.preview = first});
            if (answer.isGiven())
                for (Curve& line : through(point.numbers()))
                    addToDrawing(std::move(line));
            else if (answer.is(L"Direction"))
                m_isUFixed = !m_isUFixed;
            else if (answer.is(L"Spline"))
                return End::SplineWanted;
            else if (!answer.is(L"Chain") || !askChain())
                return End::Done;
        }
    }

private:
    static bool askChain() // false: cancelled
    {
        const Answer answer =
            askWord({Message::AskChain, rcCoreMsg(isChained ? Message::ChainYes : Message::ChainNo)});
        if (answer.isOption())
            isChained = answer.is(L"Yes");
        return !answer.isCancelled();
    }

    std::vector<Curve> through(const ZrGePoint3d& place) const
    {
        const auto face = faceUnder(place, m_objects);
        const zr::SharedShape shape = face ? shapeOfAny(face->solid) : nullptr;
        if (!shape)
            return {};
        std::vector<int> others(isChained ? shape->tables().faces.size() : 0);
        std::iota(others.begin(), others.end(), 0);
        return merged(curvesOf(
            zr::shapeKernel()->isolinesThrough(shape, face->hit.face, face->hit.point, m_isUFixed, others)));
    }

    const Objects& m_objects;
    bool m_isUFixed = true;
};

// One curve on one face.
class CurveOnFace
{
public:
    explicit CurveOnFace(const Objects& objects) : m_objects(objects) {}

    bool run() // false: the user wants isolines after all
    {
        for (;;) {
            const unsigned question = m_points.size() > 2 ? Message::AskCurvePointOrClose
                                      : m_points.empty()  ? Message::AskFirstCurvePoint
                                                          : Message::AskCurvePoint;
            LocalPoint place;
            const auto shown = [&] {
                std::vector<ZrGePoint3d> points = m_points;
                if (const auto face = faceAt(place.numbers()))
                    points.push_back(face->hit.point);
                return curveThrough(points);
            };
            const Answer answer = askPoint(question, place, {.preview = shown});
            if (answer.is(L"Isolines"))
                return false;
            if (answer.isGiven()) {
                take(place.numbers());
                continue;
            }
            const bool closes = answer.is(L"Close");
            if (closes)
                m_points.push_back(m_points.front());
            if (closes || answer.isNothing())
                if (Curve curve = curveThrough(m_points))
                    addToDrawing(std::move(curve));
            return true;
        }
    }

private:
    // None: none lies there, or another one than that of the first point.
    std::optional<SeenFace> faceAt(const ZrGePoint3d& place) const
    {
        auto face = faceUnder(place, m_objects);
        if (face && !m_points.empty() && (face->solid != m_face.solid || face->hit.face != m_face.number))
            face.reset();
        return face;
    }

    void take(const ZrGePoint3d& place)
    {
        const auto face = faceAt(place);
        if (!face)
            return say(Message::NotOnThatFace);
        m_face = {face->solid, face->hit.face};
        if (m_points.empty() || !m_points.back().isEqualTo(face->hit.point))
            m_points.push_back(face->hit.point);
    }

    Curve curveThrough(const std::vector<ZrGePoint3d>& points) const
    {
        const zr::SharedShape shape = points.size() > 1 ? shapeOfAny(m_face.solid) : nullptr;
        if (!shape)
            return nullptr;
        std::vector<Curve> curves = curvesOf(zr::shapeKernel()->curveOnFace(shape, m_face.number, points));
        return curves.empty() ? nullptr : std::move(curves.front());
    }

    const Objects& m_objects;
    PickedPart m_face;
    std::vector<ZrGePoint3d> m_points;
};
} // namespace

void surfExtractCurveCmd()
{
    say(Message::ChainNow, rcCoreMsg(isChained ? Message::ChainYes : Message::ChainNo));
    const Objects objects = askBodies();
    if (objects.empty())
        return;
    const ZrEdOsnapDisabler clicksStayWhereTheyAre;
    Isolines isolines(objects);
    while (isolines.run() == Isolines::End::SplineWanted && !CurveOnFace(objects).run())
        ;
}
