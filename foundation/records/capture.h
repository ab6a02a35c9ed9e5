#pragma once
#include "foundation/record.h"

// A row of the table of clinical pictures. The pictures themselves are files of the picture folder. The same
// table files them under categories:
//
//     kind           Key                  code             file
//     Picture        20040503^1234^3      chart number     1234.200405033
//     Picture, link  1234.200405033       small category   the picture's; its number is 0
//     LargeCategory  +name
//     SmallCategory  -name                large category
//     StockText      /name
//     SmallPicture   20040503_1234_1      chart number     C000000001.jpg; numbered apart from the pictures
class Class_Capture : public Record
{
public:
    enum Kind { Picture, LargeCategory, SmallCategory, StockText, SmallPicture = 9 };
    static constexpr int underChartNo = 9;

    Class_Capture(); // with the DbPath of the department at work

    Text Rec_Key{this, "Key", 35};
    Text Rec_Code{this, "code", 15};
    Text Rec_Ymd{this, "ymd", 8};
    Number Rec_PicNo{this, "picno"};
    Text Rec_PicNm{this, "picnm", 10};
    Text Rec_PicMm{this, "picmm", 64000}; // findings
    Number Rec_Kind{this, "tn1"};
    Number Rec_Tn2{this, "tn2"};
    Number Rec_Naming{this, "tn3"}; // underChartNo, or 0 for a file that is named by picnm alone
    Text Rec_Category{this, "tt1", 10};
    Text Rec_Tt2{this, "tt2", 10};
    Text Rec_Name{this, "tt3", 10}; // the patient's

    // In SQL, the rows whose code is a chart number. A category may be called "12" too.
    static constexpr const char *ofPatients = "tn1 not in (1, 2, 3) and not (tn3 = 9 and picno = 0)";
    // A patient's pictures and small pictures of these days: the newest day first, and in a day by number.
    static QList<Class_Capture> ofPatient(const Database &database, const QString &chtNo,
                                          const QString &from = {}, const QString &to = "99999999");

    bool isLink() const { return Rec_Naming == underChartNo && Rec_PicNo == 0; }
    QString fileName() const; // picturePath() says where it lies
};

// Whether every workstation can have a file of this name, and it stays inside its folder.
bool isFileName(const QString &name);

// The real file of this name in the picture folder, or in another. Empty for what is no file's name.
QString picturePath(const QString &fileName);
QString picturePath(const QString &fileName, const QString &folder);

// The same for a picture that may be old. A full picture folder is moved aside under its name and a number:
// Image1, Image2, as far as they hold files. The first that has the picture counts.
QString findPicture(const QString &fileName);
