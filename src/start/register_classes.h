#pragma once

// Describes every class to the registry, folder by folder, before anything runs. Only the first call does.
void RegisterClasses();
