#pragma once

class GOFontResource;

// Whether a simple font that is embedded draws other signs where its encoding names Latin letters and digits, as
// barcodes and fonts of other scripts do that are older than Unicode. No other font can stand for such a one.
bool GOVDrawsOtherSigns(const GOFontResource& font);
