// Graphics that belong to no drawing, for each open document.
#pragma once

class ZrGiTransientManager;

ZrGiTransientManager* zrgiGetTransientManager(); // null: there is none
