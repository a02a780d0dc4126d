#include "application/clean_up.h"

namespace
{
std::vector<void (*)()> entries; // the last registered runs first
} // namespace

void cleanup_add_entry(void (*function)())
{
    if (std::find(entries.begin(), entries.end(), function) == entries.end())
        entries.push_back(function);
}

void cleanup_remove_entry(void (*function)())
{
    std::erase(entries, function);
}

void cleanup()
{
    // Any of them may take itself or another one off the list.
    while (!entries.empty()) {
        const auto function = entries.back();
        entries.pop_back();
        function();
    }
}
