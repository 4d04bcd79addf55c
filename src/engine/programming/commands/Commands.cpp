/*
 * Text lines need no action, so their command is empty.
 */
#include "programming/commands/Commands.h"

void ExecuteText(CmdLineClass&, TokenLineClass*) {}
