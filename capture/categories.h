#pragma once
#include "foundation/records/capture.h"

// The two levels of categories that pictures are filed under, shared by all workstations. Deleting one leaves
// its pictures, their links and its stock text: a category of that name finds them again. Each function tells
// the user when it fails.

struct Category {
    QString name;
    bool isLarge = false;
    QStringList children = {};
};
// The large ones with their small ones, then the small ones that belong to none.
QList<Category> categoryTree();
QStringList categoryNames(Class_Capture::Kind kind);

// An empty name does nothing.
bool saveLargeCategory(const QString &name);
bool addSmallCategory(const QString &name); // one that is there keeps its large category
bool saveSmallCategory(const QString &name, const QString &large);
bool deleteCategory(Class_Capture::Kind kind, const QString &name, const QStringList &children = {});

QStringList categoryPictures(const QString &small); // the names of their files

// Findings to start from, for the pictures of a small category.
QString stockText(const QString &small);
bool saveStockText(const QString &small, const QString &text);
