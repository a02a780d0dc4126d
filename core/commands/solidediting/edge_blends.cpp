// FILLETEDGE and CHAMFEREDGE: round and bevel edges of one solid. The result is in the drawing while the user
// still looks for the right size.
#include <algorithm>

#include "application/say.h"
#include "database/open_objects.h"
#include "database/ZrDbHeader.h"
#include "display/display_queue.h"
#include "drawing/new_curves.h"
#include "modeler/surface.h"
#include "questions/questions.h"
#include "selection/ZrEntitySelector.h"
#include "solidediting/message_names.h"
#include "solidediting/picked_parts.h"
#include "solidediting/private/kept_size.h"
#include "solidediting/size_arrow.h"
#include "solidediting/solid_commands.h"
#include "throat/command_state.h"
#include "variables/system_variables.h"

namespace
{
// False: the user has stopped it himself.
bool tellFailure(FailureText failure, Zorv::ErrorStatus reason)
{
    // The false sends the callers out of their loop without asking for another size.
    if (reason == Zorv::eCancelled)
        return false;
    say(failure);
    if (reason == Zorv::eStopped)
        say(Message::TakesTooLong);
    return true;
}

// What the solid or surface was comes back unless the user accepts.
class ShownResult
{
public:
    // Notes what takeBack() needs before the first show() changes the body: the shape, and the
    // history of a solid or the recipe of a surface. m_piece stays null for a solid that records
    // no history, and show() then stores none.
    explicit ShownResult(ZrDbObjectId id) : m_body(id), m_before(shapeOfAny(id))
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        if (const auto* const solid = ZrDb3dSolid::cast(entity.object())) {
            m_history = solid->history();
            m_piece = solid->recordsHistory() ? solid->asPiece() : zr::Piece();
        } else if (const auto* const surface = ZrDbSurface::cast(entity.object())) {
            m_recipe = surface->recipe();
        }
    }
    // Puts the body back on each way out that has not accepted, so adjust() can simply return
    // false.
    ~ShownResult()
    {
        if (!m_isAccepted)
            takeBack();
    }
    // A copy would take the body back on its own, perhaps after the result was accepted.
    ShownResult(const ShownResult&) = delete;
    ShownResult& operator=(const ShownResult&) = delete;

    // Sizes tried one after another all start from this shape. Blending the shown result would
    // round what is rounded already, and the edge numbers belong to this one.
    const zr::SharedShape& before() const { return m_before; }
    // False: there is none. The sizes are those of the step, after the number of edges that there were.
    bool show(const zr::SharedShape& shape, zr::Step::Kind step, std::vector<double> sizes)
    {
        // The step is added to the piece of the solid as it was, so ten tries still leave one step
        // in the history.
        return show(shape,
                    m_piece ? zr::blendedPiece(step, std::move(sizes), m_piece, *m_before) : zr::Piece());
    }
    void accept() { m_isAccepted = true; }
    // A surface can be given other sizes later.
    void accept(const zr::SurfaceTrim& blend)
    {
        // Comes first, so that no return below leads to a take-back.
        accept();
        const ZrDbObjectPointer<ZrDbSurface> surface(m_body, ZrDb::kForWrite);
        const zr::SharedShape now = surface ? surface->shape() : nullptr;
        if (!now)
            return;
        // show() has left the surface with the new shape and no recipe. Its former state is put
        // back first, so that the trim is recorded as a change to that one. If surfaces do not
        // follow, the plain shape is all that is kept.
        surface->setShape(m_before, m_recipe);
        surfacesFollow() ? surface->setTrimmed(now, blend) : surface->setShape(now);
    }

private:
    bool show(const zr::SharedShape& shape, const zr::Piece& history)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(m_body, ZrDb::kForWrite);
        auto* const solid = ZrDb3dSolid::cast(entity.object());
        auto* const surface = ZrDbSurface::cast(entity.object());
        // Without a shape nothing is set, and the body keeps the last result that worked.
        const bool isDone = shape && (solid     ? solid->setMade(shape, history) == Zorv::eOk
                                      : surface ? surface->setShape(shape, {}) == Zorv::eOk
                                                : false);
        synchZorvDisplay(true);
        return isDone;
    }
    void takeBack()
    {
        // show() clears the recipe of a surface, so follow() has to come after it. Where there was
        // no recipe, a null id is passed and nothing follows.
        show(m_before, m_history);
        const ZrDbObjectPointer<ZrDbSurface> surface(
            m_recipe.kind == zr::SurfaceRecipe::None ? ZrDbObjectId() : m_body, ZrDb::kForWrite);
        if (surface)
            surface->follow(m_recipe);
    }

    const ZrDbObjectId m_body;
    const zr::SharedShape m_before;
    zr::Piece m_history, m_piece; // null: it has none; it keeps none
    zr::SurfaceRecipe m_recipe;   // of a surface
    bool m_isAccepted = false;
};

// From the edge into a face there, but not into that one.
zr::Sight handleAt(const zr::SharedShape& shape, int edge, int besides = -1)
{
    // Faces are numbered from 0, so -1 leaves none out. With faces 3 and 7 at the edge and besides
    // 3, the handle points into 7.
    std::vector<int> faces = facesAtEdge(*shape, edge);
    std::erase(faces, besides);
    return faces.empty() ? zr::Sight() : zr::shapeKernel()->intoFace(shape, edge, faces.front());
}

// Of the two faces that meet at an edge. Empty: cancelled.
std::vector<int> askLoop(const PickedPart& edge)
{
    const zr::SharedShape shape = shapeOfAny(edge.solid);
    const auto loops = shape ? loopsThrough(*shape, edge.number) : std::vector<std::vector<int>>();
    // Next goes round: of two loops 0 is followed by 1 and then by 0 again. Without loops no
    // question is put and the result is empty.
    for (std::size_t i = 0; !loops.empty(); i = (i + 1) % loops.size()) {
        ChosenParts shown(PartKind::Edge);
        for (const int each : zr::shapeKernel()->roundedWith(shape, loops[i]))
            shown.add({edge.solid, each});
        const Answer answer = askWord(Message::AskLoop, {.byDefault = L"Accept"});
        if (!answer.is(L"Next"))
            return answer.isOption() ? loops[i] : std::vector<int>();
    }
    return {};
}

// Both ways in run through choose(), finish() and adjust(): edges are gathered first, then taken
// out of the selection, then rounded with one radius. The radius is stored when a result is
// accepted, or when Enter comes with no edge chosen.
class Rounding
{
public:
    void run()
    {
        // A stored -2 is used as 2, and 0 becomes 1, since radius 0 rounds nothing.
        m_size.value = std::abs(getSysVarReal(L"FILLETRAD3D"));
        if (m_size.value == 0)
            m_size.value = 1;
        say(Message::FilletRadiusNow, m_size.value);
        if (choose())
            finish();
    }

    // With the radius of FILLET, which is asked for once.
    void runFrom(const PickedPart& edge)
    {
        m_size.value = getSysVarReal(L"FILLETRAD");
        m_isFillet = true;
        take(edge);
        do {
            if (!askSizeAnew(Message::AskFilletRadius, m_size))
                return;
        } while (m_size.value <= 0);
        if (choose())
            finish();
    }

private:
    void finish()
    {
        say(Message::EdgesToRound, static_cast<int>(m_edges.numbers().size()));
        // Both are copied before clear() empties the selection. The numbers hold for the shape as
        // it is now, which adjust() replaces.
        const std::vector<int> edges = m_edges.numbers();
        const ZrDbObjectId solid = m_edges.solid();
        m_edges.clear();
        if (adjust(solid, edges))
            keepRadius();
    }

    void keepRadius() const { setSysVarReal(m_isFillet ? L"FILLETRAD" : L"FILLETRAD3D", m_size.value); }

    enum Mode { Single, Chain, Loop };

    // False: there is nothing to round.
    bool choose()
    {
        for (;;) {
            PickedPart edge;
            const unsigned question = m_mode == Chain  ? Message::AskFilletChain
                                      : m_mode == Loop ? Message::AskFilletLoop
                                                       : Message::AskFilletEdge;
            const Answer answer = pickPart(PartKind::Edge, question, edge, FacesOf::SurfacesToo);
            if (answer.is(L"Radius")) {
                askSizeAnew(Message::AskFilletRadius, m_size);
            } else if (answer.isOption()) {
                m_mode = answer.is(L"Chain") ? Chain : answer.is(L"Loop") ? Loop : Single;
            } else if (answer.isGiven()) {
                edge.number < 0 ? say(Message::NoEdgeThere) : take(edge);
            } else {
                if (m_edges.isEmpty() && answer.isNothing())
                    say(Message::NothingToRound);
                if (m_edges.isEmpty() && answer.isNothing())
                    keepRadius(); // typed beforehand, for the next time
                return !m_edges.isEmpty() && answer.isNothing();
            }
        }
    }

    void take(const PickedPart& edge)
    {
        std::vector<int> edges = zr::shapeKernel()->roundedWith(shapeOfAny(edge.solid), {edge.number});
        if (m_mode == Chain)
            edges = smoothChain(*shapeOfAny(edge.solid), edge.number);
        else if (m_mode == Loop)
            edges = zr::shapeKernel()->roundedWith(shapeOfAny(edge.solid), askLoop(edge));
        if (m_mode == Chain && edges.size() < 2)
            say(Message::ChainOfOne);
        // Stays true if all edges of a single click were chosen before; chains and loops may
        // overlap earlier ones without a word.
        bool isSelected = m_mode == Single;
        for (const int each : edges) {
            const ChosenParts::Added added = m_edges.add({edge.solid, each});
            // All edges of a click are of one solid, so this shows at the first one, before any of
            // them has been added.
            if (added == ChosenParts::Added::OtherSolid)
                return say(Message::EdgeOfOtherSolid);
            isSelected = isSelected && added == ChosenParts::Added::Already;
        }
        if (isSelected)
            say(Message::EdgeIsSelected);
    }

    // False: the solid is as it was.
    bool adjust(ZrDbObjectId solid, const std::vector<int>& edges)
    {
        ShownResult result(solid);
        // Written by show() beside its result, so that tellFailure() can tell a cancel from a
        // failure.
        Zorv::ErrorStatus status = Zorv::eOk;
        const auto show = [&](double radius) {
            std::vector<zr::EdgeRadius> rounded;
            std::vector<double> sizes;
            for (const int edge : edges) {
                rounded.push_back({edge, radius});
                // Edge and radius in turn: edges 4 and 9 with radius 2 give 4, 2, 9, 2.
                sizes.insert(sizes.end(), {static_cast<double>(edge), radius});
            }
            const zr::ShapeResult made = zr::shapeKernel()->rounded(result.before(), rounded);
            status = made.status;
            return result.show(made.shape, zr::Step::Fillets, std::move(sizes));
        };
        for (;;) {
            if (!show(m_size.value)) {
                if (!tellFailure(Message::CannotRound, status))
                    return false;
                // The same size would fail again, so the loop goes on just with a different one;
                // otherwise the edges stay as they were.
                const double failed = m_size.value;
                if (m_isFillet || isDriven() || !askSizeAnew(Message::AskFilletRadius, m_size))
                    return false;
                if (m_size.value != failed)
                    continue;
                say(Message::EdgesStay);
                return false;
            }
            // The arrow lives as long as the question below and is built anew with every turn. Its
            // place comes from the shape before, where the edge still exists.
            const SizeArrow arrow(solid, handleAt(result.before(), edges.front()), m_size.value,
                                  [&](double radius) {
                                      // A size that fails leaves m_size and the shown result as
                                      // they were, and the arrow gets back the size that holds.
                                      // One that works drops the expression, which would no longer
                                      // give this radius.
                                      if (show(radius))
                                          m_size = {radius, {}};
                                      return m_size.value;
                                  });
            double radius = 0; // which may be typed at once
            const Answer answer = m_isFillet ? Answer::nothing()
                                             : askNumber(Message::AskFilletDone, radius,
                                                         {.notZero = true, .notNegative = true});
            if (answer.isGiven()) {
                m_size = {radius, {}};
                continue;
            }
            if (answer.isNothing()) {
                // Of use for a surface alone: accept() stores it there, so that the radius and its
                // expression can be changed later.
                zr::SurfaceTrim rounding;
                rounding.radius = m_size.value;
                rounding.expression = m_size.expression;
                rounding.ends = edges;
                result.accept(rounding);
                return true;
            }
            // A cancel here leaves through the destructor of result, which undoes the shown
            // rounding.
            if (!answer.isOption() || !askSizeAnew(Message::AskFilletRadius, m_size))
                return false;
        }
    }

    ChosenParts m_edges{PartKind::Edge};
    Mode m_mode = Single;
    Measure m_size{1, {}};
    bool m_isFillet = false; // then the first result is taken
};

// Gathers edges that share a face, then bevels them with two distances. m_faces holds the faces
// the chosen edges have in common; m_inFace is measured in the first of them, m_beside in the
// neighbour. Taking an edge can shorten that list, and asking for the base face turns it.
class Bevelling
{
public:
    void run()
    {
        const auto orOne = [](double distance) { return distance > 0 ? distance : 1; };
        m_inFace = orOne(getSysVarReal(L"CHAMFERA"));
        m_beside = orOne(getSysVarReal(L"CHAMFERB"));
        say(Message::ChamferDistancesNow, m_inFace, m_beside);
        if (choose())
            finish();
    }

    // The distances of CHAMFER are asked for once.
    void runFrom(const PickedPart& edge)
    {
        m_inFace = getSysVarReal(L"CHAMFERA");
        m_beside = getSysVarReal(L"CHAMFERB");
        m_isChamfer = true;
        take(edge);
        do {
            if (!askDistances())
                return;
        } while (m_inFace <= 0 || m_beside <= 0);
        if (choose())
            finish();
    }

private:
    void finish()
    {
        const std::vector<int> edges = m_edges.numbers();
        const ZrDbObjectId solid = m_edges.solid();
        m_edges.clear();
        // CHAMFER settles the base face before its one result is made; a cancel there leaves the
        // solid untouched and the distances unsaved.
        if ((m_isChamfer && !askBaseFace(solid)) || !adjust(solid, edges))
            return;
        keepDistances();
    }

    void keepDistances() const
    {
        setSysVarReal(L"CHAMFERA", m_inFace);
        setSysVarReal(L"CHAMFERB", m_beside);
    }

    // In which the first distance is measured. False: cancelled.
    bool askBaseFace(ZrDbObjectId solid)
    {
        // With equal distances it makes no difference which face is the base, and with one face
        // there is no choice. Next turns 3, 7 into 7, 3, and the front one counts.
        while (m_faces.size() > 1 && m_inFace != m_beside) {
            ChosenParts shown(PartKind::Face);
            shown.add({solid, m_faces.front()});
            const Answer answer = askWord(Message::AskBaseFace, {.byDefault = L"OK"});
            if (!answer.is(L"Next"))
                return !answer.isCancelled();
            std::ranges::rotate(m_faces, m_faces.begin() + 1);
        }
        return true;
    }

    // An edge alone lies in two faces: that of the first distance is shown where the solid still has it.
    bool askDistances(ZrDbObjectId solid = {})
    {
        ChosenParts base(PartKind::Face);
        if (!solid.isNull() && !m_faces.empty())
            base.add({solid, m_faces.front()});
        return askSizeAnew(Message::AskBaseDistance, m_inFace) &&
               askSizeAnew(Message::AskOtherDistance, m_beside);
    }

    bool choose()
    {
        for (;;) {
            PickedPart edge;
            const unsigned question = m_takesLoops        ? Message::AskChamferLoop
                                      : m_edges.isEmpty() ? Message::AskChamferEdge
                                                          : Message::AskFurtherChamferEdge;
            const Answer answer = pickPart(PartKind::Edge, question, edge, FacesOf::SurfacesToo);
            if (answer.is(L"Distance")) {
                askDistances(m_edges.solid());
            } else if (answer.isOption()) {
                m_takesLoops = answer.is(L"Loop");
            } else if (answer.isGiven()) {
                edge.number < 0 ? say(Message::NoEdgeThere) : take(edge);
            } else {
                if (m_edges.isEmpty() && answer.isNothing())
                    say(Message::NothingToBevel);
                if (m_edges.isEmpty() && answer.isNothing())
                    keepDistances();
                return !m_edges.isEmpty() && answer.isNothing();
            }
        }
    }

    // All edges lie in one face, which the first ones leave open.
    void take(const PickedPart& edge)
    {
        // Checked first, because m_faces are numbers in the solid chosen before and mean nothing
        // in another.
        if (!m_edges.isEmpty() && edge.solid != m_edges.solid())
            return say(Message::EdgeOfOtherSolid);
        const zr::SharedShape shape = shapeOfAny(edge.solid);
        // The first edge brings its own faces, a later one has to do with those left. This is a
        // copy, so a refused edge leaves m_faces as it was.
        std::vector<int> faces = m_edges.isEmpty() ? facesAtEdge(*shape, edge.number) : m_faces;
        const auto keepThoseAt = [&](int each) {
            const std::vector<int> own = facesAtEdge(*shape, each);
            // A face stays if one of the faces that flatSideOf() gives for it lies at the edge.
            // Where that is just the face itself, an edge between 2 and 5 leaves 2 of 1 and 2, and
            // a later edge between 1 and 4 is refused.
            std::erase_if(faces, [&](int face) {
                const std::vector<int> side = flatSideOf(*shape, face);
                return std::ranges::find_first_of(side, own) == side.end();
            });
        };
        keepThoseAt(edge.number);
        if (faces.empty())
            return say(Message::EdgeOfOtherFace);
        std::vector<int> edges{edge.number};
        if (m_takesLoops)
            edges = askLoop(edge);
        std::ranges::for_each(edges, keepThoseAt);
        m_faces = faces;
        for (const int each : zr::shapeKernel()->roundedWith(shape, edges))
            m_edges.add({edge.solid, each});
    }

    bool adjust(ZrDbObjectId solid, const std::vector<int>& edges)
    {
        ShownResult result(solid);
        Zorv::ErrorStatus status = Zorv::eOk;
        const auto show = [&](double inFace, double beside) {
            const zr::ShapeResult bevelled =
                zr::shapeKernel()->bevelled(result.before(), edges, m_faces.front(), inFace, beside);
            status = bevelled.status;
            // The base face, the two distances, then the edges: face 2 with distances 1 and 3 on
            // edges 4 and 9 gives 2, 1, 3, 4, 9.
            std::vector<double> sizes{static_cast<double>(m_faces.front()), inFace, beside};
            sizes.insert(sizes.end(), edges.begin(), edges.end());
            return result.show(bevelled.shape, zr::Step::Chamfers, std::move(sizes));
        };
        for (;;) {
            if (!show(m_inFace, m_beside)) {
                if (!tellFailure(Message::CannotBevel, status))
                    return false;
                const double inFace = m_inFace, beside = m_beside;
                // After an earlier success the bevelled shape is still in the drawing, and the
                // face number from before need not mean the same face there. The null id then
                // keeps it from being shown.
                const bool isAsBefore = shapeOfAny(solid) == result.before();
                if (m_isChamfer || isDriven() || !askDistances(isAsBefore ? solid : ZrDbObjectId()))
                    return false;
                if (m_inFace != inFace || m_beside != beside)
                    continue;
                say(Message::EdgesStay);
                return false;
            }
            const zr::SharedShape& before = result.before();
            // Each arrow tries its own size with the present one of the other. When that fails,
            // the old size is returned and the last good bevel stays.
            const SizeArrow inFace(
                solid, zr::shapeKernel()->intoFace(before, edges.front(), m_faces.front()), m_inFace,
                [&](double size) { return m_inFace = show(size, m_beside) ? size : m_inFace; });
            const SizeArrow beside(
                solid, handleAt(before, edges.front(), m_faces.front()), m_beside,
                [&](double size) { return m_beside = show(m_inFace, size) ? size : m_beside; });
            const Answer answer = m_isChamfer ? Answer::nothing() : askWord(Message::AskChamferDone);
            if (answer.isNothing()) {
                zr::SurfaceTrim chamfer;
                chamfer.radius = m_inFace;
                chamfer.beside = m_beside;
                chamfer.face = m_faces.front();
                chamfer.ends = edges;
                result.accept(chamfer);
                return true;
            }
            // No solid is passed, since the drawing now has the bevelled shape, to which the
            // number of the base face does not belong.
            if (!answer.isOption() || !askDistances())
                return false;
        }
    }

    ChosenParts m_edges{PartKind::Edge};
    std::vector<int> m_faces; // that have all edges
    bool m_takesLoops = false;
    double m_inFace = 1, m_beside = 1;
    bool m_isChamfer = false; // then the first result is taken
};
} // namespace

// Goes on from an object already picked; a place without an edge ends it with a message.
void roundEdgesFrom(const EntityPick& pick)
{
    const PickedPart edge = edgeAt(pick, FacesOf::SurfacesToo);
    edge.number < 0 ? say(Message::NoEdgeThere) : Rounding().runFrom(edge);
}

void bevelEdgesFrom(const EntityPick& pick)
{
    const PickedPart edge = edgeAt(pick, FacesOf::SurfacesToo);
    edge.number < 0 ? say(Message::NoEdgeThere) : Bevelling().runFrom(edge);
}

void ccFILLETEDGE();
void ccFILLETEDGE()
{
    // A new object for each call, so that no edges or mode are left from the last command; the
    // radius alone is carried over, through its system variable.
    Rounding().run();
}

void ccCHAMFEREDGE();
void ccCHAMFEREDGE()
{
    Bevelling().run();
}
