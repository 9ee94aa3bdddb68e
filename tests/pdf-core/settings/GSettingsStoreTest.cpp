/*
 * Stores values of several types in a PDF dictionary through a settings store and checks what
 * comes back. The first test saves and closes the document, then points the same store at the root
 * of the reopened file, so the reads depend on what was written. The others stay in memory and
 * check how marked text is read and what the output variables hold after a failed read.
 */
#include "pdf-core/settings/GSettingsStore.h"

#include "BasicFrameworkCoreLayer/core/GDateTime.h"
#include "BasicFrameworkCoreLayer/core/GRangeSet.h"
#include "BasicFrameworkCoreLayer/geometry/GMatrix.h"
#include "tests/pdf-core/TestDoc.h"

using SettingsStoreTest = DocTest;

TEST_F(SettingsStoreTest, ValuesComeBackFromAFile) {
  GADoc doc = MakeDoc();
  GSettingsStore store(doc.GetRoot());
  GRangeSet all;
  all.SetAll();
  // The explicit length keeps the zero byte, at which a plain C string would end.
  const GBuffer binary(std::string_view("\0\xFF", 2));
  GDateTime date;
  date.FromPDFString(GBuffer("D:20260102030405Z"));
  store.SetLong(-1, -7);
  store.SetDouble(0, 0.25);
  store.SetString(1, GString::FromUTF8("Grün"));
  store.SetBytes(2, binary, true);
  store.SetMatrix(3, {1, 2, 3, 4, 5, 6});
  store.SetRange(4, GRangeSet(GString("1-3,5")));
  store.SetRange(5, all);
  store.SetLongArray(100005, {1, 2});
  store.SetDateByKey("Date"_name, date);
  doc.Save(GADocSaveParams(0, folder_ / "settings.pdf"));
  doc.Close();

  const GADoc saved(folder_ / "settings.pdf");
  store.SetDict(saved.GetRoot());
  const auto read = [&]<class T>(bool (GSettingsStore::*get)(std::int32_t, T&) const, std::int32_t tag) {
    T value{};
    EXPECT_TRUE((store.*get)(tag, value)) << tag;
    return value;
  };
  EXPECT_EQ(read(&GSettingsStore::GetLong, -1), -7);
  EXPECT_EQ(read(&GSettingsStore::GetDouble, 0), 0.25);
  EXPECT_EQ(read(&GSettingsStore::GetString, 1).ToUTF8(), "Grün");
  EXPECT_TRUE(read(&GSettingsStore::GetBytes, 2) == binary);
  EXPECT_EQ(read(&GSettingsStore::GetMatrix, 3), (GMatrix{1, 2, 3, 4, 5, 6}));
  // A range is stored as text, so the string getter reads it too.
  EXPECT_EQ(read(&GSettingsStore::GetString, 4).ToUTF8(), "1-3,5");
  EXPECT_TRUE(read(&GSettingsStore::GetRange, 5).IsAll());
  EXPECT_EQ(read(&GSettingsStore::GetLongArray, 100005), (GTable<std::int32_t>{1, 2}));
  EXPECT_TRUE(saved.GetRoot().Get("100005"_name).IsIndirect());
  GDateTime readDate;
  EXPECT_TRUE(store.GetDateByKey("Date"_name, readDate) && readDate == date);
  saved.Close();
}

TEST_F(SettingsStoreTest, NamesLoseTheMarkOfTheirTextAndBytesStay) {
  const GADoc doc = MakeDoc();
  const GSettingsStore store{GADict(doc)};
  // Both literals hold U+767D, first as UTF-16BE after FE FF, then as UTF-8 after EF BB BF.
  // ReadName gives bare UTF-8 for both.
  for (const char* const stored : {"\xFE\xFF\x76\x7D", "\xEF\xBB\xBF白"}) {
    const GAObject value = store.MakeByteStringValue(GBuffer(stored));
    GBuffer bytes, name;
    EXPECT_TRUE(GSettingsStore::ReadBytes(value, bytes) && bytes == stored);
    EXPECT_TRUE(GSettingsStore::ReadName(value, name) && name == "白");
  }
  doc.Close();
}

TEST_F(SettingsStoreTest, WhatIsMistypedLeavesADefinedValue) {
  const GADoc doc = MakeDoc();
  GSettingsStore store{GADict(doc)};
  store.SetLong(1, 5);
  store.SetLongArray(2, {1, 2, 3, 4});
  store.GetDict().GetArray("2"_name).SetAt(2, GAName(doc, "x"_name));

  bool flag = true;
  GString text("old");
  GBuffer bytes("old");
  GRect rect{1, 1, 1, 1};
  GMatrix matrix{2, 2, 2, 2, 2, 2};
  GTable<std::int32_t> list{9};
  // Each || goes on only after a false result, so all six getters run when the test passes.
  EXPECT_FALSE(store.GetBool(1, flag) || store.GetString(1, text) || store.GetBytes(1, bytes) ||
               store.GetRect(2, rect) || store.GetMatrix(2, matrix) || store.GetLongArray(1, list));
  // A wrong type resets the flag, text, rectangle and matrix but leaves the bytes and the list as
  // they were.
  EXPECT_TRUE(!flag && text.IsEmpty() && bytes == "old" && rect.IsEmpty() && matrix.IsIdentity() &&
              list.GetCount() == 1);
  // The name at index 2 ends the read: the old 9 is gone, and the 1 and 2 read before it remain.
  EXPECT_FALSE(store.GetLongArray(2, list));
  EXPECT_EQ(list, (GTable<std::int32_t>{1, 2}));
  store.PutObject(1, GANull());
  EXPECT_FALSE(store.Contains(1));
  doc.Close();
}
