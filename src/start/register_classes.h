#pragma once

// Registers the classes of all folders. Must be called before anything else runs; further calls do nothing.
void RegisterClasses();
