#pragma once

void zorv_crash(bool fatal); // saves each changed drawing beside its file
