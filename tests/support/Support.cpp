#include "engine/io/Text.h"
