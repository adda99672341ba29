#include "core/text_input.h"

#include <gtest/gtest.h>

TEST(TextInput, TypesMovesAndKeepsToTheBuffer) {
    char text[12] = "ab\xC3\xA9z";
    TextInput_Begin(text, sizeof text, 0, 0, 10, 10, false);
    EXPECT_EQ(TextInput_Cursor(), 5);
    TextInput_MoveCursor(-1);
    TextInput_MoveCursor(-1);
    EXPECT_EQ(TextInput_Cursor(), 2);  // the letter before the "z" has two bytes
    TextInput_InsertText("1\n\xC3\xA9 2");
    EXPECT_STREQ(text, "ab1 2\xC3\xA9z");
    TextInput_MoveCursor(1);
    EXPECT_EQ(TextInput_Cursor(), 7);
    TextInput_InsertText("0123456789");
    EXPECT_STREQ(text, "ab1 2\xC3\xA9"
                       "012z");
    g_textEdit.cursor = 99;
    TextInput_MoveCursor(1);
    EXPECT_EQ(TextInput_Cursor(), 11);

    TextInput_SetResult(TextInputResult::Cancelled);
    TextInput_SetResult(TextInputResult::Confirmed);
    EXPECT_EQ(TextInput_Result(), TextInputResult::Cancelled);
    TextInput_MoveCursor(-1);
    EXPECT_EQ(TextInput_Cursor(), 11);
    TextInput_Stop();
    EXPECT_FALSE(TextInput_IsActive());
}

TEST(TextInput, TakesLettersThatTheFontLacksOnlyWhereTheyCount) {
    char name[9] = "";
    TextInput_Begin(name, sizeof name, 0, 0, 10, 10, false);
    g_textEdit.takesAllLetters = true;
    TextInput_InsertText("J\xC3\xB6rg\n\xC2\x9B\xFF\xC3");
    EXPECT_STREQ(name, "J\xC3\xB6rg");
    TextInput_InsertText("\xE6\x97\xA5x\xC3\xA9");
    EXPECT_STREQ(name, "J\xC3\xB6rg\xE6\x97\xA5") << "no room for the rest, and none for half a letter";
    TextInput_DeleteBefore();
    TextInput_DeleteBefore();
    TextInput_DeleteBefore();
    TextInput_DeleteBefore();
    EXPECT_STREQ(name, "J");
    TextInput_Stop();
}

// A name that one player may have can be too long for one of several players.
TEST(TextInput, CutsAnOldTextThatIsLongerThanTheField) {
    char name[20] = "Annabel\xC3\xA9tta";
    TextInput_Begin(name, 9, 0, 0, 10, 10, false);
    EXPECT_STREQ(name, "Annabel") << "and leaves no half letter";
    TextInput_DeleteBefore();
    EXPECT_STREQ(name, "Annabe");
    TextInput_Stop();
}

TEST(TextInput, AHiddenTextIsTypedAnew) {
    char password[12] = "wrong";
    const auto begin = [&password] {
        TextInput_Begin(password, sizeof password, 0, 0, 10, 10, true);
        g_textEdit.isTypedAnew = true;
    };
    begin();
    TextInput_InsertText("\n");  // a line break is not typed, so the old text stays
    EXPECT_STREQ(password, "wrong");
    TextInput_InsertText("right");
    TextInput_InsertText("!");
    EXPECT_STREQ(password, "right!");
    begin();
    TextInput_MoveCursor(-1);  // after a cursor key the old text is edited, not replaced
    TextInput_DeleteAt();
    EXPECT_STREQ(password, "right");
    begin();
    TextInput_JumpCursor(-1);
    TextInput_InsertText("a");
    EXPECT_STREQ(password, "aright");
    begin();
    TextInput_DeleteBefore();
    EXPECT_STREQ(password, "");
    TextInput_Stop();
}
