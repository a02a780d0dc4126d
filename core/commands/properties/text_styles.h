// STYLE, and the list of text styles.
#pragma once

void ccSTYLE();
void cchSTYLE();
void listTextStyles(); // asks for a pattern
