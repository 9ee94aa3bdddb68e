/*
 * Asks the object factory whether the page's Contents entry names objects that are lacking.
 */
#include "PDFObjectLayer/page/GOLostContents.h"

#include "pdf-core/native/GANativeObjectFactory.h"
#include "pdf-core/objects/GAContainers.h"

bool GOHasLostContents(const GADict& page) { return GANativeObjectFactory::LacksObjects(page, "Contents"_name); }
