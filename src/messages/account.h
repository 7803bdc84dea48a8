#pragma once
#include "messages/record.h"

#define RECORDS "messages/account.def"
#include "messages/declare.inc"
