// Texts of a new reference: the user is asked for them, unless ATTREQ says no.
#pragma once

class ZrDbBlockReference;

bool insatt(ZrDbBlockReference& reference); // false: cancelled
