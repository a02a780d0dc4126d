#pragma once

void sh_compile(); // COMPILE
