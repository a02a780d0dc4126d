// The kernel as the program sees it: each call goes to a process of its own. That one is started with the
// first solid and kept; threads that ask at the same time get further ones.
#include <cmath>
#include <condition_variable>
#include <stdexcept>
#include <thread>

#include "geometry/plane.h"
#include "geometry/rounding.h"
#include "modeler/process/connection.h"
#include "modeler/process/kernel_calls.h"
#include "modeler/process/remote_shapes.h"

namespace zr::process
{
namespace
{

// As most bodies of a large model do. Boxes in drawings of older releases may leave a bend out.
bool liesBeside(const Shape& shape, const ZrGePoint3d& start, const ZrGeVector3d& direction)
{
    // The box grows by half its diagonal to make up for bends that it leaves out: one of 3 by 4 by
    // 0 has a diagonal of 5 and is swollen by 2.5. The range from 0 to infinity looks ahead of the
    // start, not behind it. An empty box proves nothing, so the answer is false and the kernel
    // gets asked.
    ZrGeBoundBlock3d room = shape.box().box();
    room.swell(room.minPoint().distanceTo(room.maxPoint()) / 2);
    double from = 0, to = HUGE_VAL;
    return !room.isEmpty() && !room.trim(start, direction, from, to, 0);
}

// Lends processes to threads, one to each call, and keeps those that come back for the next. What
// take() hands out has to return through giveBack(), even when the process has ended meanwhile:
// otherwise its place stays occupied, and threads may wait for it in vain.
class Pool
{
public:
    // Null: none can be started. The one that was busy last knows most shapes that are asked about now.
    std::shared_ptr<SolidProcess> take()
    {
        // Processes that ended while idle are counted out before the wait, so that their places
        // are free for new ones.
        std::unique_lock lock(m_mutex);
        m_count -=
            static_cast<unsigned>(std::erase_if(m_idle, [](const auto& each) { return each->isGone(); }));
        // hardware_concurrency() may return 0 when the number is unknown; one process has to be
        // allowed even then, or the wait below would have no end.
        const unsigned most = std::max(1u, std::thread::hardware_concurrency());
        m_freed.wait(lock, [&] { return !m_idle.empty() || m_count < most; });
        // An idle process is preferred to a new one. Starting happens under the lock, so two
        // threads can't both take the last free place. A failed start adds 0 to the count and
        // leaves the place free.
        if (m_idle.empty()) {
            std::shared_ptr<SolidProcess> started = SolidProcess::start();
            m_count += started != nullptr;
            return started;
        }
        // The list is used as a stack: giveBack() appends at the end, and the latest is taken from
        // there.
        std::shared_ptr<SolidProcess> process = std::move(m_idle.back());
        m_idle.pop_back();
        return process;
    }
    void giveBack(std::shared_ptr<SolidProcess> process)
    {
        const std::lock_guard lock(m_mutex);
        // A process that has ended isn't kept, but its place becomes free. Either way one waiting
        // thread can go on: with this process, or by starting another.
        if (process->isGone())
            --m_count;
        else
            m_idle.push_back(std::move(process));
        m_freed.notify_one();
    }

private:
    std::mutex m_mutex;
    std::condition_variable m_freed;
    std::vector<std::shared_ptr<SolidProcess>> m_idle;
    // Those that are idle and those that are lent out together; take() compares it with the number
    // of processors.
    unsigned m_count = 0;
};

// Turns a status into whatever the function returns. Where the result has no room for a status,
// the caller gets an empty value: no shapes in a list, false for a bool. For such functions a
// failed call looks like an answer of nothing.
template <class Result> Result failed(Zorv::ErrorStatus status)
{
    if constexpr (std::same_as<Result, ShapeResult>)
        return {status, nullptr};
    else if constexpr (std::same_as<Result, Zorv::ErrorStatus>)
        return status;
    else
        return {};
}

// Turns a call of a kernel function into a message to a process and its answer back into the
// result. callWithin() chooses the process and decides about another attempt, ask() makes one
// attempt.
class Asker
{
protected:
    template <auto function, class... Given> auto call(Given&... given)
    {
        return callWithin<function>(Limit(), given...);
    }

    // Tries again only after a crash that the process itself has reported, which shows in a longer
    // list of crashes. Other failures, such as a status from the connection or an unreadable
    // answer, leave the list as it is and are returned at once.
    template <auto function, class... Given> auto callWithin(const Limit& limit, Given&... given)
    {
        using Result = typename Signature<decltype(function)>::Result;
        // Before the first attempt the list is empty. With a crash in each, it holds 1, 2, 3 and 4
        // numbers before the following ones, and the fifth attempt is returned whatever comes of
        // it.
        constexpr std::size_t mostCrashes = 4;
        std::vector<int> crashes;
        for (;;) {
            const std::shared_ptr<SolidProcess> process = m_pool.take();
            // Nothing was taken from the pool here, so nothing has to be given back.
            if (!process)
                return failed<Result>(Zorv::eModuleMissing);
            const std::size_t before = crashes.size();
            Result result = ask<function>(process, limit, crashes, given...);
            // Comes before the decision, so that the place of a crashed process is free again when
            // the next round takes one; holding on to it could block the loop where a single
            // process is allowed.
            m_pool.giveBack(process);
            if (crashes.size() == before || before == mostCrashes)
                return result;
        }
    }

private:
    // One attempt with one process. It doesn't touch the pool, and it tells of a reported crash by
    // adding to crashes; the result is then a failure that callWithin() drops unless it was the
    // last attempt.
    template <auto function, class... Given>
    static auto ask(const std::shared_ptr<SolidProcess>& process, const Limit& limit,
                    std::vector<int>& crashes, Given&... given)
    {
        using Called = Signature<decltype(function)>;
        using Result = typename Called::Result;
        // Belongs to this process and serves both the request and the answer, so shapes in either
        // are matched against the same one.
        RemoteShapes shapes(process);
        Writer request(shapes);
        // What comes before the arguments has a fixed order that the process must read likewise.
        // The earlier crashes go along, so that a further attempt can be told from the first.
        request(KernelCalls::numberOf<function>(), RemoteShapes::freeNumbers(), process->takeForgotten(),
                crashes);
        request(given...);
        std::string bytes;
        const Zorv::ErrorStatus status = process->ask(request.bytes(), bytes, shapes.limitedTo(limit));
        if (status != Zorv::eOk)
            return failed<Result>(status);
        try {
            Reader answer(shapes, bytes);
            // The outcome stands first and decides what follows: a result and changed arguments,
            // or the number of the attempt that crashed. After LastOne the result still counts,
            // but the process is ended here, and giveBack() can then let it go.
            const auto outcome = answer.template next<Outcome>();
            if (outcome != Outcome::Done)
                process->end();
            if (outcome != Outcome::Crashed) {
                auto result = answer.template next<Result>();
                // Changed arguments follow the result in the message, so they can't be read before
                // it. This fills the caller's own variables, since they were passed down by
                // reference.
                Called::outcome(answer, given...);
                return result;
            }
            // The longer list makes callWithin() try again, and the next request carries this
            // number.
            crashes.push_back(answer.template next<int>());
        } catch (const std::exception&) { // its memory was damaged
            // After an answer that can't be read, the process isn't used further. The list of
            // crashes hasn't grown, so there is no further attempt.
            process->end();
        }
        // Reached after a reported crash as well as after an unreadable answer.
        return failed<Result>(Zorv::eNoSuchShape);
    }

    // Shared by all calls of this kernel, from whichever thread.
    Pool m_pool;
};

// Passes each function on under its own pointer, which settles the number, the result type and
// which arguments come back. Arguments must stand in the order of the declaration, since they are
// written to the message as given. They have to be variables, because call() takes references that
// no temporary binds to. A new function also needs its entry in KernelCalls.
class RemoteKernel : public ShapeKernel, Asker
{
    using K = ShapeKernel;

public:
    ShapeResult box(double length, double width, double height) override
    {
        return call<&K::box>(length, width, height);
    }
    ShapeResult wedge(double length, double width, double height) override
    {
        return call<&K::wedge>(length, width, height);
    }
    ShapeResult frustum(double height, double xRadius, double yRadius, double topXRadius) override
    {
        return call<&K::frustum>(height, xRadius, yRadius, topXRadius);
    }
    ShapeResult sphere(double radius) override { return call<&K::sphere>(radius); }
    ShapeResult torus(double majorRadius, double minorRadius) override
    {
        return call<&K::torus>(majorRadius, minorRadius);
    }
    ShapeResult pyramid(double height, int sides, double radius, double topRadius) override
    {
        return call<&K::pyramid>(height, sides, radius, topRadius);
    }
    ShapeResult ofMesh(const SharedMesh& mesh, MeshFaces faces) override
    {
        return call<&K::ofMesh>(mesh, faces);
    }
    ShapeResult transformed(const SharedShape& shape, const ZrGeMatrix3d& matrix) override
    {
        return call<&K::transformed>(shape, matrix);
    }
    ShapeResult stretched(const SharedShape& shape, const ZrGeMatrix3d& matrix) override
    {
        return call<&K::stretched>(shape, matrix);
    }
    ShapeResult combined(Combination how, const SharedShape& blank, const SharedShape& tool,
                         double gap) override
    {
        return call<&K::combined>(how, blank, tool, gap);
    }
    ShapeResult united(const std::vector<SharedShape>& shapes) override { return call<&K::united>(shapes); }
    ShapeResult leftOf(const SharedShape& blank, const std::vector<SharedShape>& tools) override
    {
        return call<&K::leftOf>(blank, tools);
    }
    std::vector<SharedShape> areas(const Curves& curves, double gap, const ZrGeVector3d& front) override
    {
        // Their ends have been rounded where they lie.
        const double most = std::max(gap, curves.empty() ? 0 : roundingAt(curves.front()->startPoint()));
        // The gap is raised to the rounding at the start of the first curve: far from the origin
        // coordinates are coarser, and ends that meet may differ by more than the given gap.
        // Without curves the other side is 0, and no first curve is touched.
        return call<&K::areas>(curves, most, front);
    }
    ShapeResult flatFace(const SharedShape& solid, int face) override
    {
        return call<&K::flatFace>(solid, face);
    }
    ShapeResult faceOf(const SharedShape& shape, int face) override { return call<&K::faceOf>(shape, face); }
    // The properties come back through the non-const reference. When no process can be started or
    // the connection fails, they stay as they were, so the status has to be looked at first.
    Zorv::ErrorStatus areaProperties(const SharedShape& area, AreaProperties& properties) override
    {
        return call<&K::areaProperties>(area, properties);
    }
    ShapeResult extruded(const SharedShape& area, const ZrGeVector3d& way, double taper) override
    {
        return call<&K::extruded>(area, way, taper);
    }
    ShapeResult revolved(const SharedShape& area, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                         double angle) override
    {
        return call<&K::revolved>(area, point, axis, angle);
    }
    ShapeResult swept(const SharedShape& area, const SweepPath& path, const SweepWishes& wishes) override
    {
        return call<&K::swept>(area, path, wishes);
    }
    ShapeResult lofted(const std::vector<SharedShape>& areas, const LoftWishes& wishes) override
    {
        return call<&K::lofted>(areas, wishes);
    }
    ShapeResult extrudedLine(const Curves& line, const ZrGeVector3d& way, double taper) override
    {
        return call<&K::extrudedLine>(line, way, taper);
    }
    ShapeResult revolvedLine(const Curves& line, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                             double angle) override
    {
        return call<&K::revolvedLine>(line, point, axis, angle);
    }
    ShapeResult sweptLine(const Curves& line, const SweepPath& path, const SweepWishes& wishes) override
    {
        return call<&K::sweptLine>(line, path, wishes);
    }
    ShapeResult loftedLines(const std::vector<Curves>& lines, const LoftWishes& wishes) override
    {
        return call<&K::loftedLines>(lines, wishes);
    }
    ShapeResult thickened(const SharedShape& sheet, double thickness, double mostSeconds) override
    {
        // The time counts twice: as an argument for the kernel function, and as the limit for
        // waiting on the process.
        return callWithin<&K::thickened>(Limit::ofSeconds(mostSeconds), sheet, thickness, mostSeconds);
    }
    ShapeResult solidWithin(const std::vector<SharedShape>& sheets) override
    {
        return call<&K::solidWithin>(sheets);
    }
    ShapeResult skin(const SharedShape& solid) override { return call<&K::skin>(solid); }
    ShapeResult turnedOver(const SharedShape& sheet) override { return call<&K::turnedOver>(sheet); }
    // Empty when the call fails, so the list may be shorter than that of the sheets.
    std::vector<bool> lookingAway(const std::vector<SharedShape>& sheets) override
    {
        return call<&K::lookingAway>(sheets);
    }
    bool isBackOf(const SharedShape& sheet, const SharedShape& other) override
    {
        return call<&K::isBackOf>(sheet, other);
    }
    ShapeResult offset(const std::vector<SharedShape>& sheets, double distance, double mostSeconds) override
    {
        // As with thickened(), the wait for the process is limited by the same time that the
        // function is given.
        return callWithin<&K::offset>(Limit::ofSeconds(mostSeconds), sheets, distance, mostSeconds);
    }
    ShapeResult enclosed(const std::vector<SharedShape>& shapes) override
    {
        return call<&K::enclosed>(shapes);
    }
    TrimmedSheet trimmed(const SharedShape& sheet, const std::vector<SharedShape>& cutters,
                         const CutPart& part) override
    {
        return call<&K::trimmed>(sheet, cutters, part);
    }
    ShapeResult untrimmed(const SharedShape& sheet, const std::vector<int>& edges) override
    {
        return call<&K::untrimmed>(sheet, edges);
    }
    std::vector<SharedShape> extended(const SharedShape& sheet, const std::vector<int>& edges,
                                      const Extension& how) override
    {
        return call<&K::extended>(sheet, edges, how);
    }
    FilletedSheets filleted(const SeenSheet& first, const SeenSheet& second, double radius) override
    {
        return call<&K::filleted>(first, second, radius);
    }
    ShapeResult patched(const std::vector<EdgeOfShape>& edges, Smoothness smoothness, double bulge,
                        const Curves& guides) override
    {
        return call<&K::patched>(edges, smoothness, bulge, guides);
    }
    ShapeResult patchedLine(const Curves& line) override { return call<&K::patchedLine>(line); }
    ShapeResult blended(const BlendEnd& from, const BlendEnd& to) override
    {
        return call<&K::blended>(from, to);
    }
    ShapeResult net(const std::vector<Curves>& along, const std::vector<Curves>& across,
                    const std::vector<BlendEnd>& edges) override
    {
        return call<&K::net>(along, across, edges);
    }
    ShapeResult imprinted(const SharedShape& solid, const Curves& curves) override
    {
        return call<&K::imprinted>(solid, curves);
    }
    ShapeResult partRound(const ZrGePoint3d& place, const SharedShape& area, const Curves& curves) override
    {
        return call<&K::partRound>(place, area, curves);
    }
    ShapeResult cut(const SharedShape& shape, const ZrGePlane& plane) override
    {
        return call<&K::cut>(shape, plane);
    }
    // An empty list may also mean that the call failed.
    std::vector<SharedShape> split(const SharedShape& shape, const SharedShape& sheet) override
    {
        return call<&K::split>(shape, sheet);
    }
    ShapeResult section(const SharedShape& solid, const ZrGePlane& plane) override
    {
        return call<&K::section>(solid, plane);
    }
    ShapeResult rounded(const SharedShape& solid, const std::vector<EdgeRadius>& edges) override
    {
        return call<&K::rounded>(solid, edges);
    }
    std::vector<int> roundedWith(const SharedShape& solid, const std::vector<int>& edges) override
    {
        return call<&K::roundedWith>(solid, edges);
    }
    Sight intoFace(const SharedShape& solid, int edge, int face) override
    {
        return call<&K::intoFace>(solid, edge, face);
    }
    ShapeResult bevelled(const SharedShape& solid, const std::vector<int>& edges, int face, double inFace,
                         double beside) override
    {
        return call<&K::bevelled>(solid, edges, face, inFace, beside);
    }
    ShapeResult withFacesExtruded(const SharedShape& solid, const std::vector<int>& faces, double height,
                                  double taper) override
    {
        return call<&K::withFacesExtruded>(solid, faces, height, taper);
    }
    ShapeResult withFacesMoved(const SharedShape& solid, const std::vector<int>& faces,
                               const ZrGeMatrix3d& matrix) override
    {
        return call<&K::withFacesMoved>(solid, faces, matrix);
    }
    ShapeResult withEdgesMoved(const SharedShape& solid, const std::vector<int>& edges,
                               const ZrGeMatrix3d& matrix) override
    {
        return call<&K::withEdgesMoved>(solid, edges, matrix);
    }
    ShapeResult withCornersMoved(const SharedShape& solid, const std::vector<int>& corners,
                                 const ZrGeMatrix3d& matrix) override
    {
        return call<&K::withCornersMoved>(solid, corners, matrix);
    }
    ShapeResult withFacesOffset(const SharedShape& solid, const std::vector<int>& faces,
                                double distance) override
    {
        return call<&K::withFacesOffset>(solid, faces, distance);
    }
    ShapeResult withFacesLeaning(const SharedShape& solid, const std::vector<int>& faces,
                                 const ZrGePoint3d& base, const ZrGeVector3d& direction,
                                 double angle) override
    {
        return call<&K::withFacesLeaning>(solid, faces, base, direction, angle);
    }
    ShapeResult withoutFaces(const SharedShape& solid, const std::vector<int>& faces) override
    {
        return call<&K::withoutFaces>(solid, faces);
    }
    ShapeResult hollowed(const SharedShape& solid, const std::vector<int>& openFaces,
                         double thickness) override
    {
        return call<&K::hollowed>(solid, openFaces, thickness);
    }
    ShapeResult cleaned(const SharedShape& solid) override { return call<&K::cleaned>(solid); }
    std::vector<SharedShape> pieces(const SharedShape& solid) override { return call<&K::pieces>(solid); }
    FaceCurves isolinesThrough(const SharedShape& shape, int face, const ZrGePoint3d& point, bool isUFixed,
                               const std::vector<int>& onwards) override
    {
        return call<&K::isolinesThrough>(shape, face, point, isUFixed, onwards);
    }
    FaceCurves curveOnFace(const SharedShape& shape, int face,
                           const std::vector<ZrGePoint3d>& points) override
    {
        return call<&K::curveOnFace>(shape, face, points);
    }
    FaceCurves sectionLines(const SharedShape& sheet, const ZrGePlane& plane) override
    {
        return call<&K::sectionLines>(sheet, plane);
    }
    FaceCurves crossings(const SharedShape& sheet, const SharedShape& other) override
    {
        return call<&K::crossings>(sheet, other);
    }
    FaceCurves projected(const SharedShape& shape, const Curves& curves,
                         const ZrGeVector3d& direction) override
    {
        return call<&K::projected>(shape, curves, direction);
    }
    std::vector<SharedShape> splineFaces(const SharedShape& shape) override
    {
        return call<&K::splineFaces>(shape);
    }
    ShapeResult withNet(const SharedShape& face, const Form& net) override
    {
        return call<&K::withNet>(face, net);
    }
    ShapeResult rebuilt(const SharedShape& face, const NetSize& u, const NetSize& v,
                        bool keepsBorder) override
    {
        return call<&K::rebuilt>(face, u, v, keepsBorder);
    }
    // Nothing is also the answer when the process couldn't give one.
    std::optional<ZrGePoint2d> parametersAt(const SharedShape& face, const ZrGePoint3d& point) override
    {
        return call<&K::parametersAt>(face, point);
    }
    Zorv::ErrorStatus massProperties(const SharedShape& shape, MassProperties& properties) override
    {
        return call<&K::massProperties>(shape, properties);
    }
    std::vector<RayHit> rayHits(const SharedShape& shape, const ZrGePoint3d& start,
                                const ZrGeVector3d& direction) override
    {
        // Answered here without a message to a process, which saves the way there and back for
        // bodies that the ray misses. The shape is looked into directly, so it must not be null.
        if (liesBeside(*shape, start, direction)) // the pointer asks hundreds of bodies
            return {};
        return call<&K::rayHits>(shape, start, direction);
    }
    Facets facets(const SharedShape& shape, double deviation) override
    {
        return call<&K::facets>(shape, deviation);
    }
    std::vector<ShapeTables::Isoline> isolines(const SharedShape& shape, int perTurn) override
    {
        return call<&K::isolines>(shape, perTurn);
    }
    // The process holds the name as a string of its own, see Kept; the view needs to last just for
    // this call.
    std::string asExchangeText(const std::vector<DressedShape>& bodies, double unit,
                               std::string_view coloursAsIn) override
    {
        return call<&K::asExchangeText>(bodies, unit, coloursAsIn);
    }
    ExchangedBodies ofExchangeText(std::string_view text) override { return call<&K::ofExchangeText>(text); }
    // False as well when the call itself fails, for instance because no process could be started.
    bool isValid(const SharedShape& shape) override { return call<&K::isValid>(shape); }
};

} // namespace
} // namespace zr::process

namespace
{
// The kernel set by useShapeKernel(), which goes before the remote one; null until then.
zr::ShapeKernel* own = nullptr;
}

zr::ShapeKernel* zr::shapeKernel()
{
    // Decided once, at the first call. If a kernel has been set by then, or none is installed, no
    // remote one is made later either, and without a set kernel the function returns null.
    static const std::unique_ptr<ShapeKernel> remote =
        !own && process::SolidProcess::isInstalled() ? std::make_unique<process::RemoteKernel>() : nullptr;
    // Looked at anew in each call, so a kernel that is set later still takes the place of the
    // remote one.
    return own ? own : remote.get();
}

void zr::useShapeKernel(ShapeKernel& kernel)
{
    // Only the address is kept: the kernel stays the caller's and must live as long as
    // shapeKernel() may hand it out.
    own = &kernel;
}
