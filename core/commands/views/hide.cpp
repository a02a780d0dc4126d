/*
 * Carries out the HIDE command by handing it to hideLines().
 */
#include "regeneration/hidden_lines.h"

void ccHIDE();
void ccHIDE()
{
    hideLines();
}
