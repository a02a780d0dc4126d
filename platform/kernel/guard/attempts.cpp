/*
 * Numbers the attempts of a call from 1 in the order they begin, so that a repeat which takes the
 * same way recognises those that crashed; one that ends makes its outer one current again.
 */
#include "kernel/guard/attempts.h"

#include <algorithm>
#include <atomic>

namespace zr::kernel
{
namespace
{
std::atomic<int> current = 0, begun = 0;
std::vector<int> crashedBefore;
} // namespace

Attempt::Attempt() : m_outer(current), m_number(++begun)
{
    current = m_number;
}

Attempt::~Attempt()
{
    current = m_outer;
}

bool Attempt::hasCrashed() const
{
    return std::ranges::find(crashedBefore, m_number) != crashedBefore.end();
}

void Attempt::beginCall(std::vector<int> crashed)
{
    crashedBefore = std::move(crashed);
    current = begun = 0;
}

int Attempt::innermost()
{
    return current;
}
} // namespace zr::kernel
