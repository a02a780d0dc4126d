#pragma once

void selcmd(); // SELECT: the objects are the earlier selection of the next command, or picked for it
