#include "reception/registration/postcodes.h"

#include "foundation/settings.h"

static const Table postTable{"post",
                             {{"code", {"Code"}}},
                             " 우편번호자료를 저장하지 못하였습니다. 다시 저장 할까요?",
                             " 우편번호자료를 삭제하지 못하였습니다. 다시 삭제할까요?"};

Class_Post::Class_Post() : Record(postTable) {}

static const int ownCodeMark = 9;

QList<Postcodes::Address> Postcodes::search(By by, const QString &text)
{
    static const QString conditions[] = {"Code >= ? and tn1 = 9", "Code >= ?",
                                         "instr(upper(Nm), upper(?)) > 0"};
    const QString sql =
        QString("select * from {post} where %1 order by Code limit %2").arg(conditions[by]).arg(most);
    QList<Address> found;
    const Database posts(Settings::current().Path_Post);
    for (Rows row = posts.rows(sql, {text}); row.next();) {
        const QString code = row.text("Code").trimmed(), name = row.text("Nm").trimmed();
        const QString postcode = row.text("tt2").trimmed();
        const bool isOwn = row.number("tn1") == ownCodeMark || !postcode.isEmpty();
        found += isOwn ? Address{code, postcode, {}, name} : Address{{}, code, name, {}};
    }
    return found;
}

static bool find(Class_Post &post, const QString &code)
{
    post.Clear();
    post.DbPath = Settings::current().Path_Post;
    post.FindItem = code;
    return post.Find();
}

std::optional<Postcodes::Address> Postcodes::resolve(const QString &code)
{
    Address address;
    Class_Post post;
    if (!find(post, code)) return {};
    if (post.Finded && code.size() != 6) {
        address.ownCode = code;
        address.line2 = post.Rec_Name;
        address.postcode = post.Rec_Tt(Class_Post::Postcode);
        if (!find(post, address.postcode)) return {};
    } else {
        address.postcode = code;
    }
    if (post.Finded) address.line1 = post.Rec_Name;
    return address;
}

bool Postcodes::save(const Address &address)
{
    Class_Post own, post;
    own.Rec_Code = address.ownCode;
    own.Rec_Name = address.line2;
    own.Rec_Tn(Class_Post::OwnCode) = ownCodeMark;
    own.Rec_Tt(Class_Post::Postcode) = address.postcode;
    post.Rec_Code = address.postcode;
    post.Rec_Name = address.line1;
    post.DbPath = Settings::current().Path_Post;
    return post.Save([&](const Database &posts) {
        if (!address.ownCode.isEmpty()) own.store(posts);
        if (!address.postcode.isEmpty() && !address.line1.isEmpty()) post.store(posts);
    });
}

bool Postcodes::remove(const QString &code)
{
    Class_Post post;
    post.DbPath = Settings::current().Path_Post;
    post.FindItem = code;
    return post.Delete();
}
