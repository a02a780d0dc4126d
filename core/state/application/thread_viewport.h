// Threads that draw beside the program's own have a current viewport of their own while they do.
#pragma once

#include "base/forward.h"

[[gnu::tls_model(
    "initial-exec")]] extern constinit thread_local ZrViewport* viewportOfThread; // null: the document's
