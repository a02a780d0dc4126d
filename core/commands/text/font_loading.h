// Fonts that a drawing needs, looked for when it is opened.
#pragma once

// Loads those of all text styles, if the user has named a font that stands in for missing ones (FONTALT).
// `interactive`: the user is asked whether to look for them elsewhere.
void smextrac(bool interactive);
