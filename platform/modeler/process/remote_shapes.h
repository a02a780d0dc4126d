// Shapes on their way between the program and a process of the kernel. Each goes over once, and stays there
// as long as the program has it: so the kernel builds its own form of it only once.
#pragma once

#include <map>

#include "modeler/process/solid_process.h"
#include "modeler/process/wire.h"

namespace zr::process
{

enum class ShapeTag : std::uint8_t { None, Known, New };

// Of one call, on the side of the program.
class RemoteShapes : public Shapes
{
public:
    static constexpr std::uint64_t mostMade = 1 << 20; // by one call
    explicit RemoteShapes(std::shared_ptr<SolidProcess> process) : m_process(std::move(process)) {}

    static std::uint64_t freeNumbers(); // for what the call makes
    void write(Writer& out, const SharedShape& shape) override;
    SharedShape read(Reader& in) override;
    Limit limitedTo(const Limit& limit) const; // what was given to it takes no longer, unless it has no end

private:
    const std::shared_ptr<SolidProcess> m_process;
    std::map<std::uint64_t, SharedShape> m_given;
};

// What the process itself keeps.
class KeptShapes : public Shapes
{
public:
    void begin(std::uint64_t freeNumbers, const std::vector<std::uint64_t>& forgotten);
    void write(Writer& out, const SharedShape& shape) override;
    SharedShape read(Reader& in) override;

private:
    std::map<std::uint64_t, SharedShape> m_all, m_given; // m_given: in this call
    std::uint64_t m_next = 0;
};

} // namespace zr::process
