#pragma once
#include "messages/record.h"

#define RECORDS "messages/chat.def"
#include "messages/declare.inc"
