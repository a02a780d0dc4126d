/*
 * Sends the tables of a shape to a process once and its number from then on. On the program's side
 * the number, and the processes that have it, hang on the shape itself in kernelForm; KeptShapes,
 * on the other side, finds shapes by number. A call there starts with begin, then reads the
 * request and writes its answer, which RemoteShapes reads with the help of the shapes it gave in
 * the same call. What one side writes, the other reads in the same order.
 */
#include "modeler/process/remote_shapes.h"

#include <algorithm>
#include <atomic>
#include <stdexcept>

namespace zr::process
{
namespace
{

// Where a shape lies besides here. It is told there once the last one here has gone.
struct Copies {
    explicit Copies(std::uint64_t number) : number(number) {}
    ~Copies()
    {
        for (const std::weak_ptr<SolidProcess>& each : processes)
            if (const std::shared_ptr<SolidProcess> process = each.lock())
                process->forget(number);
    }
    bool areIn(const std::shared_ptr<SolidProcess>& process) const
    {
        // An entry whose process has gone locks to null, so it doesn't count as one that has the
        // shape.
        return std::ranges::any_of(processes, [&](const auto& each) { return each.lock() == process; });
    }

    const std::uint64_t number;
    std::vector<std::weak_ptr<SolidProcess>> processes;
};

std::mutex& copiesMutex() // several threads may ask of one shape
{
    static std::mutex mutex;
    return mutex;
}

// False: it is there already.
bool goesTo(const std::shared_ptr<SolidProcess>& process, const Shape& shape, std::uint64_t& number)
{
    // Held from the look at kernelForm to the entry in the list: two threads with the same shape
    // would else give it two numbers.
    const std::lock_guard lock(copiesMutex());
    std::shared_ptr<const void>& kept = shape.kernelForm();
    if (!kept)
        kept = std::make_shared<Copies>(RemoteShapes::freeNumbers());
    // The cast checks nothing: on this side kernelForm must hold nothing but Copies.
    Copies& copies = *static_cast<Copies*>(const_cast<void*>(kept.get()));
    number = copies.number;
    const bool isNew = !copies.areIn(process);
    if (isNew)
        copies.processes.push_back(process);
    return isNew;
}

void writeTables(Writer& out, const Shape& shape)
{
    fields(out, shape.tables());
    out(shape.tables().box, shape.isProven());
}

std::shared_ptr<Shape> readTables(Reader& in)
{
    ShapeTables tables;
    fields(in, tables);
    in(tables.box);
    // Comes before the Shape is built, so tables that don't fit together end here as an exception.
    if (!isSound(tables))
        throw std::length_error("a shape that can't be");
    auto shape = std::make_shared<Shape>(std::move(tables));
    if (in.next<bool>())
        shape->setProven();
    return shape;
}

// What became of the parts of given shapes. One that was only moved has the numbers of that one.
struct Origin {
    std::uint64_t given = 0;
    std::optional<PartsNow> now; // nothing: the same numbers
};
template <class F> void fields(F& f, Is<Origin> auto& v)
{
    f(v.given, v.now);
}

} // namespace

std::uint64_t RemoteShapes::freeNumbers()
{
    static std::atomic<std::uint64_t> next = 1;
    // Gives the first number of a block of 1048576: 1, then 1048577 and so on. 0 is in none of
    // them.
    return next.fetch_add(mostMade);
}

void RemoteShapes::write(Writer& out, const SharedShape& shape)
{
    if (!shape)
        return out(ShapeTag::None);
    std::uint64_t number = 0;
    const bool isNew = goesTo(m_process, *shape, number);
    // Keeps the shape alive during the call, and lets read find it when the answer names its
    // number.
    m_given.emplace(number, shape);
    out(isNew ? ShapeTag::New : ShapeTag::Known, number);
    if (isNew)
        writeTables(out, *shape);
}

Limit RemoteShapes::limitedTo(const Limit& limit) const
{
    // 35 s and 0.1 s for each face of the shapes in m_given: with 50 faces 40 s, even if the limit
    // is an hour, while a limit of 10 s stays. Shapes must be written before this, or they don't
    // count.
    constexpr std::chrono::milliseconds least(35000), forEachFace(100);
    std::chrono::milliseconds::rep faces = 0;
    for (const auto& [number, shape] : m_given)
        faces += std::ssize(shape->tables().faces);
    return {std::min(limit.most, least + forEachFace * faces)};
}

SharedShape RemoteShapes::read(Reader& in)
{
    const auto tag = in.next<ShapeTag>();
    if (tag == ShapeTag::None)
        return nullptr;
    const auto number = in.next<std::uint64_t>();
    // A number that isn't of this call throws std::out_of_range.
    if (tag == ShapeTag::Known)
        return m_given.at(number);
    const std::shared_ptr<Shape> shape = readTables(in);
    auto numbers = std::make_shared<PartNumbers>();
    for (Origin& origin : in.next<std::vector<Origin>>()) {
        const SharedShape& given = m_given.at(origin.given);
        if (origin.now)
            numbers->sources.push_back({given->numbers(), std::move(*origin.now)});
        else
            shape->setNumbers(given->numbers());
    }
    // With at least one changed source the shape gets numbers of its own, in place of any that the
    // loop has set.
    if (!numbers->sources.empty())
        shape->setNumbers(std::move(numbers));
    // The process keeps what it made under this number, so a later call sends just the number, and
    // the process hears when the shape has gone here.
    auto copies = std::make_shared<Copies>(number);
    copies->processes.push_back(m_process);
    shape->kernelForm() = std::move(copies);
    m_given.emplace(number, shape); // it may come twice
    return shape;
}

void KeptShapes::begin(std::uint64_t freeNumbers, const std::vector<std::uint64_t>& forgotten)
{
    m_next = freeNumbers;
    m_given.clear();
    for (const std::uint64_t each : forgotten)
        m_all.erase(each);
}

SharedShape KeptShapes::read(Reader& in)
{
    const auto tag = in.next<ShapeTag>();
    if (tag == ShapeTag::None)
        return nullptr;
    const auto number = in.next<std::uint64_t>();
    // A known number must still be in m_all, or at throws. Either way the shape enters m_given,
    // where write looks for origins.
    if (tag == ShapeTag::New)
        m_all[number] = readTables(in);
    return m_given[number] = m_all.at(number);
}

void KeptShapes::write(Writer& out, const SharedShape& shape)
{
    if (!shape)
        return out(ShapeTag::None);
    // Found by its address, not its contents: a shape that comes back as it was given costs a tag
    // and a number.
    const auto known = std::ranges::find(m_given, shape, [](const auto& each) { return each.second; });
    if (known != m_given.end())
        return out(ShapeTag::Known, known->first);
    std::vector<Origin> origins;
    // m_given also has the results written earlier in this call, so one result can come from
    // another. The reader has those by then, too.
    for (const auto& [number, given] : m_given)
        if (shape->numbers() == given->numbers())
            origins.push_back({number, std::nullopt});
    for (const PartNumbers::Source& source : shape->numbers()->sources) // in their order, which counts
        for (const auto& [number, given] : m_given)
            if (source.numbers.lock() == given->numbers())
                origins.push_back({number, source.now});
    // Counts on from the start of the call's block, so it meets no number of another call as long
    // as this one makes no more than mostMade.
    const std::uint64_t number = m_next++;
    out(ShapeTag::New, number);
    writeTables(out, *shape);
    out(origins);
    m_all[number] = m_given[number] = shape;
}

} // namespace zr::process
