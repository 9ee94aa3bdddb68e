#pragma once

#include <cstdint>

// The fixed English text of a result code; every code has one, if only to say that there is none.
const char* GLCGetErrorDescription(std::int32_t code);

// Makes the texts of result codes known as messages, and the names that the library gives its files and folders.
void GLCRegisterBuiltinMessages();
