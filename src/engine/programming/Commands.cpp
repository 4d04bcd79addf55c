/*
 * Gives typed text a command that leaves everything as it is.
 */
#include "programming/Commands.h"

void ExecuteText(CmdLineClass&, TokenLineClass*) {}
