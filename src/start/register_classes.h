#pragma once

// Describes every class to the registry, folder by folder: once, before anything runs.
void RegisterClasses();
