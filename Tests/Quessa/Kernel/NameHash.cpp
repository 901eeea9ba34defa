/*
 * Checks the hashes by which resources are found, including those that depend on the global
 * language.
 */
#include "Quessa/Kernel/NameHash.h"

#include <gtest/gtest.h>

#include "Quessa/Kernel/Language.h"

TEST(NameHash, IsTheChecksumOfTheSmallLetters) {
    EXPECT_EQ(qkStringCRC("123456789"), 0x89a1897fu);
    EXPECT_EQ(qkStringCRCNoCase("TitlE_9"), qkStringCRC("title_9"));
    EXPECT_NE(qkStringCRC("Title"), qkStringCRC("title"));
    // A hash can be carried on: \"tit\" and then \"le\" give that of \"title\".
    EXPECT_EQ(qkStringCRC("le", qkStringCRC("tit")), qkStringCRC("title"));
    EXPECT_EQ(qkStringCRC("", 5), 5u);
}

TEST(NameHash, OfLocalisedDataEndsInTheLanguage) {
    qkSetLanguage(10);
    EXPECT_EQ(qkCRCAppendLanguage("texts"), qkStringCRC("texts.us"));
    qkSetLanguage(qkNoLanguage);
    // Without a language the dot still counts.
    EXPECT_EQ(qkCRCAppendLanguage("texts"), qkStringCRC("texts."));
    qkSetLanguage(0);
}
