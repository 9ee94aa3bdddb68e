#pragma once

// Enter the clients for profiles and for action lists into the GfmFactoryRegistry.
void GpetRegisterDBClient();
void GmtRegisterActionDBClient();
