#include "tests/support/GLTest.h"

using engine::Configuration;
using engine::Value;

using ConfigurationTest = GLTest;

TEST_F(ConfigurationTest, KnowsWhatTheGLCanDo) {
    const Configuration* configuration = Configuration::getInstance();
    EXPECT_GE(configuration->getMaxTextureSize(), 2048);
    EXPECT_EQ(configuration->getValue("gl.max_texture_size", Value()).asInt(), configuration->getMaxTextureSize());
    EXPECT_TRUE(configuration->supportsNPOT());
    EXPECT_TRUE(configuration->supportsShareableVAO());
    EXPECT_FALSE(configuration->hasGLExtension("GL_OF_NOBODY"));

    // Mesa has both, but they are decoded in software like the formats that it lacks.
    EXPECT_TRUE(configuration->getValue("gl.supports_S3TC", Value()).asBool());
    EXPECT_FALSE(configuration->supportsS3TC());
    EXPECT_FALSE(configuration->supportsETC1());
}
