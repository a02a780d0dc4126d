// Drawings, pictures and pages that the current drawing shows and whose files can't be found.
#pragma once

void tellOfMissingFiles(); // when it has opened; the user may name another place for them
