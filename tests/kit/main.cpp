#include <gtest/gtest.h>

#include "start/register_classes.h"

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    RegisterClasses();
    return RUN_ALL_TESTS();
}
