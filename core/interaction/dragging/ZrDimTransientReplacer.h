// The pictures of sizes beside what is dragged, in the viewport that the user works in.
#pragma once

#include <memory>
#include <vector>

class ZrDbDimension;

class ZrDimTransientReplacer
{
public:
    ZrDimTransientReplacer();
    ~ZrDimTransientReplacer();
    ZrDimTransientReplacer(ZrDimTransientReplacer&&) noexcept;
    ZrDimTransientReplacer& operator=(ZrDimTransientReplacer&&) noexcept;

    void updateDimension(int index, ZrDbDimension* dimension); // not owned; null: nothing is shown there
    void reset();                                              // they may go now

private:
    struct Pair;
    std::vector<std::unique_ptr<Pair>> m_pairs;
};
