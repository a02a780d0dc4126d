/*
 * Holds the one table of hooks, ready before dynamic initialisers run.
 */
#include "runtime/hooks.h"

ZrRtHooks& zrrxHooks()
{
    static constinit ZrRtHooks hooks;
    return hooks;
}
