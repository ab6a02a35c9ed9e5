#include "foundation/department.h"

#include "foundation/settings.h"

QStringList Department::texts()
{
    static const QStringList texts{"00.모든과.",      "01.내  과",         "02.신경과",     "03.정신과",
                                   "04.일반외과",     "05.정형외과",       "06.신경외과",   "07.흉부외과",
                                   "08.성형외과",     "09.마취통증의학과", "10.산부인과",   "11.소아과",
                                   "12.안  과",       "13.이비인후과",     "14.피부과",     "15.비뇨기과",
                                   "16.진단방사선과", "17.치료방사선과",   "18.해부병리과", "19.임상병리과",
                                   "20.결핵과",       "21.재활의학과",     "22.핵의학과",   "23.가정의학과",
                                   "24.응급의학과",   "25.산업의학과",     "55.치  과"};
    return texts;
}

QStringList Department::texts(const QString &first)
{
    QStringList close = texts();
    close.replaceInStrings(" ", "");
    close.first() = first;
    return close;
}

int Department::setup() const
{
    for (int k = 1; code_ > 0 && k <= Settings::count(); ++k)
        if (Settings::at(k).Dept() == *this) return k;
    return 1;
}

QString Department::numbers() const { return QString("%1, %2").arg(code()).arg(place()); }
