#pragma once
#include "foundation/setting.h"
#include "platform/failure.h"

#include <QStringList>

// The folders in which claim files lie. What goes wrong is a Failure that names the setting or the file.

Failure wrongFolder(Setting setting, const QString &reason);

QStringList claimFilesIn(const QString &folder,
                         const QString &pattern); // their names, whatever the letters' case
QByteArray readClaimFile(const QString &path);    // an empty one is unreadable too
void writeClaimFile(const QString &folder, const QString &name,
                    const QByteArray &content); // whole or not at all
void removeClaimFiles(const QString &folder, const QString &pattern, const QStringList &kept = {});
