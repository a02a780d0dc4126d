// Between model space and layouts.
#pragma once

bool tilemodeIsChanging();
bool zredSetTilemode(bool tilemode, bool withoutLayoutCache);
bool tilemodeOffGuts();
