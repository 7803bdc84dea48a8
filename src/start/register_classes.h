#pragma once

// Registers the classes of all folders. Call it before the first scene is loaded; further calls do nothing.
void RegisterClasses();
