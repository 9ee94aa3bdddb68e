#pragma once

// For a loop that has allocated many small blocks and may go on: lets the heap have its next megabytes in large pages
// of the system's memory. A fault for each small page can cost as much time as all that is done with it, above all on
// virtual machines. Only what is used takes memory, and where heap or system know no such thing nothing happens.
void GExpectSmallBlocks();
