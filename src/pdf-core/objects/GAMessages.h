#pragma once

// Makes the layer's English texts known: its failures, the filters as users call them (1000501 plus the kind, 1000510
// for none) and the findings of the syntax scanner.
void GARegisterMessageTables();
