#pragma once

void boxCommand();
void wedgeCommand();
