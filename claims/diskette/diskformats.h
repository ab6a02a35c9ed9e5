#pragma once
#include "claims/files/claimfileview.h"

// Diskettes for the viewer: those of 512-byte records, and those of text lines.
const ClaimFormat &diskFormat();
const ClaimFormat &diskLineFormat();
