/*
 * Keeps the path from an outer object down to a stroke as a vector of entries whose last one is
 * open. A push fills the open entry and adds an empty one after it, so the pushed entries lie
 * before the last, and the top type and the counting of copies use the one just before it. Queries
 * with a depth out of range answer an empty entry. The two comparisons walk both stacks level by
 * level.
 */
#include "modules/graphics/elab_stack.h"

#include <algorithm>

namespace
{
constexpr elab_stack::Entry nothing{kNoVector, -1, 0};

int topOf(const elab_stack* stack)
{
    return static_cast<int>(stack->entries.size()) - 1;
}

// The open entry for -1.
const elab_stack::Entry& entryAt(const elab_stack* stack, int depth)
{
    const int index = depth < 0 ? topOf(stack) : depth;
    return index >= 0 && index <= topOf(stack) ? stack->entries[static_cast<std::size_t>(index)] : nothing;
}

// With entries 0 to 2 the open one is 2 and this gives 1; null if nothing has been pushed.
elab_stack::Entry* lastPushed(elab_stack* stack)
{
    return topOf(stack) > 0 ? &stack->entries[stack->entries.size() - 2] : nullptr;
}

bool isContainer(int type)
{
    return type == kDimensionVector || type == kReferenceWithAttributes || type == kReference;
}
} // namespace

void elab_stack_init(elab_stack* stack)
{
    stack->entries.assign(1, nothing);
}

void elab_stack_set(elab_stack* stack, SPECIAL_VECTOR_TYPES type, long long address)
{
    if (stack->entries.empty())
        elab_stack_init(stack);
    // Setting an entry also puts its count of copies back to 0.
    stack->entries.back() = {type, address, 0};
}

void elab_stack_push(elab_stack* stack, SPECIAL_VECTOR_TYPES type, long long address)
{
    elab_stack_set(stack, type, address);
    stack->entries.push_back(nothing);
}

void elab_stack_pop(elab_stack* stack)
{
    // The last entry stays. After a pop, the entry pushed before is open again and keeps its
    // values until the next set.
    if (topOf(stack) > 0)
        stack->entries.pop_back();
}

int elab_stack_get_depth(const elab_stack* stack)
{
    return topOf(stack) + 1;
}

long long elab_stack_get_addr(const elab_stack* stack, int depth)
{
    return stack ? entryAt(stack, depth).address : -1;
}

int elab_stack_get_type(const elab_stack* stack, int depth)
{
    return entryAt(stack, depth).type;
}

int elab_stack_top_type(const elab_stack* stack)
{
    return topOf(stack) > 0 ? entryAt(stack, topOf(stack) - 1).type : int{kNoVector};
}

void elab_stack_set_minsert_count(elab_stack* stack, int count)
{
    if (elab_stack::Entry* const entry = lastPushed(stack))
        entry->instance = count;
}

void elab_stack_increment_minsert_count(elab_stack* stack)
{
    if (elab_stack::Entry* const entry = lastPushed(stack))
        ++entry->instance;
}

int elab_stack_get_minsert_count(const elab_stack* stack, int depth)
{
    return entryAt(stack, depth).instance;
}

bool elab_stack_equal(const elab_stack* a, const elab_stack* b)
{
    if (topOf(a) != topOf(b))
        return false;
    for (int depth = topOf(a); depth >= 0; --depth) {
        const elab_stack::Entry &mine = entryAt(a, depth), &theirs = entryAt(b, depth);
        if (mine.type != theirs.type)
            return false;
        // The types are equal here, so testing one side is enough.
        if (mine.type == kAnyAddress || mine.address == theirs.address)
            continue;
        // Parts of one dimension count as one.
        const bool isSameDimension = depth > 0 && mine.type == kPartOfDimension &&
                                     entryAt(a, depth - 1).type == kDimensionVector &&
                                     entryAt(b, depth - 1).type == kDimensionVector &&
                                     entryAt(a, depth - 1).address == entryAt(b, depth - 1).address;
        if (!isSameDimension)
            return false;
    }
    return true;
}

int elab_stack_get_delta(const elab_stack* a, const elab_stack* b)
{
    if (!a)
        return -1;
    if (!b)
        return 0;
    const int common = std::min(topOf(a), topOf(b));
    for (int depth = 0; depth < common; ++depth) {
        const elab_stack::Entry &mine = entryAt(a, depth), &theirs = entryAt(b, depth);
        // Differences in other entries don't count, nor does the top of the shorter stack.
        if ((isContainer(mine.type) || isContainer(theirs.type)) &&
            (mine.address != theirs.address || mine.instance != theirs.instance))
            return depth;
    }
    // Tops 1 and 3 with equal containers give 1; the max turns the -1 of an empty stack into 0.
    if (topOf(a) != topOf(b))
        return std::max(common, 0);
    // With both tops at 2, an attribute open in b gives 1, the level above it.
    return entryAt(b, topOf(a)).type == kAttributeVector ? topOf(a) - 1
                                                         : -1; // an attribute and its reference
}
