#pragma once

class GADict;

// Whether a file that was cut off, or has a gap, names contents for the page that it no longer has, all or some of
// them. Such a page is not empty, though viewers show it so.
bool GOHasLostContents(const GADict& page);
