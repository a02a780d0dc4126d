// RENAME, LINETYPE and STYLE.
#pragma once

void ccRENAME();
void cchRENAME();
void ccLINETYPE();
void cchLINETYPE();
void ccSTYLE();
void cchSTYLE();
