#pragma once

// The English texts of network failures and of what is told about mail.
void GNRegisterTexts();
