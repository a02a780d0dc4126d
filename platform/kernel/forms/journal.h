// What became of faces, edges and corners while one body was made of others, mostly in several steps. Whoever
// takes a step tells of it here; where one is missing, nobody knows any more what the parts were before.
#pragma once

#include <functional>
#include <vector>

#include <TopTools_DataMapOfShapeListOfShape.hxx>

#include "kernel/forms/form_exchange.h"
#include "kernel/forms/kept_body.h"

namespace zr::kernel
{
class Journal
{
public:
    // Takes what is told on this thread, until it goes. Within another one it goes on with that.
    Journal();
    ~Journal();
    Journal(const Journal&) = delete;
    Journal& operator=(const Journal&) = delete;

    // The maker answers Modified() and Generated(), as most do, and their records.
    template <class Maker> static void tell(const TopoDS_Shape& given, Maker& maker)
    {
        if (current)
            for (const TopoDS_Shape& part : partsToldOf(given)) {
                link(current->m_now, part, maker.Modified(part));
                link(current->m_made, part, maker.Generated(part));
            }
    }
    static void replace(const TopoDS_Shape& part, const TopoDS_Shape& now);
    static void tell(const TopoDS_Shape& given,
                     const std::function<TopoDS_Shape(const TopoDS_Shape&)>& change);
    static void tell(const NumberedBody& before, const NumberedBody& now); // the same parts in another body

    // The result keeps what became of each of these.
    void keepWith(const Shape& result, const std::vector<SharedShape>& given) const;

private:
    using Links = TopTools_DataMapOfShapeListOfShape;

    static std::vector<TopoDS_Shape> partsToldOf(const TopoDS_Shape& body);
    static void link(Links& links, const TopoDS_Shape& part, const TopTools_ListOfShape& now);

    static thread_local Journal* current;
    const bool m_isFirst;
    Links m_now, m_made; // m_made: faces in place of edges, among others
};

TopoDS_Shape copyOf(const TopoDS_Shape& body); // that nobody else has

// The work's result, and with it what became of the given ones.
template <class Work> ShapeResult recorded(const std::vector<SharedShape>& given, const Work& work)
{
    const Journal journal;
    const ShapeResult result = work();
    if (result.shape)
        journal.keepWith(*result.shape, given);
    return result;
}
template <class Work>
std::vector<SharedShape> recordedPieces(const std::vector<SharedShape>& given, const Work& work)
{
    const Journal journal;
    const std::vector<SharedShape> pieces = work();
    for (const SharedShape& piece : pieces)
        journal.keepWith(*piece, given);
    return pieces;
}
} // namespace zr::kernel
