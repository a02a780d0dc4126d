// Who locks the layer of a viewport keeps how the model looks there, too; only where it looks is free.
#pragma once

class ZrViewport;

bool keepsItsLook(const ZrViewport& viewport); // and the user has read why
