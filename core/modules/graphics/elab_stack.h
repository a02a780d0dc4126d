// The way down through objects that contain each other, to one stroke.
#pragma once

#include "base/snap_records.h"

// What an entry stands for.
enum SPECIAL_VECTOR_TYPES : int {
    kNoVector = -16,
    kDimensionVector = -15,
    kAttributeVector = -14,
    kReferenceWithAttributes = -13,
    kAnyAddress = -6,
    kPartOfDimension = -4,
    kReference = -3
};

void elab_stack_init(elab_stack* stack); // one open entry that names nothing
void elab_stack_set(elab_stack* stack, SPECIAL_VECTOR_TYPES type, long long address); // the open entry
void elab_stack_push(elab_stack* stack, SPECIAL_VECTOR_TYPES type, long long address);
void elab_stack_pop(elab_stack* stack);
int elab_stack_get_depth(const elab_stack* stack);                 // the open entry counts
long long elab_stack_get_addr(const elab_stack* stack, int depth); // -1: of the open entry, or none
int elab_stack_get_type(const elab_stack* stack, int depth);
int elab_stack_top_type(const elab_stack* stack);

// Copies of an array of references, counted in the entry that was pushed last.
void elab_stack_set_minsert_count(elab_stack* stack, int count);
void elab_stack_increment_minsert_count(elab_stack* stack);
int elab_stack_get_minsert_count(const elab_stack* stack, int depth);

bool elab_stack_equal(const elab_stack* a, const elab_stack* b);
// The first level at which they part; -1: they don't.
int elab_stack_get_delta(const elab_stack* a, const elab_stack* b);
