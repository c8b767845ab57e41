using System.Linq.Expressions;

namespace Vantrel.Server;

/// <summary>Recomputes the name keys (<see cref="Account.KeyOf"/>) that older servers made by other rules.</summary>
public static class NameKeys
{
    public static async Task RenewAsync(ServerDb db)
    {
        await RenewAsync<Account>(db, static account => account.NickName, static account => account.NickKey);
        await RenewAsync<Clan>(db, static clan => clan.Name, static clan => clan.NameKey);
        await RenewAsync<SharedDesign>(db, static design => design.Name, static design => design.NameKey);
        await RenewAsync<SkinPack>(db, static skin => skin.SearchText, static skin => skin.SearchKey);
    }

    private static async Task RenewAsync<T>(ServerDb db, Func<T, string> nameOf, Expression<Func<T, string>> key) where T : class
    {
        Func<T, string> keyOf = key.Compile();
        var old = new List<T>();
        await foreach (T row in db.Set<T>().AsNoTracking().AsAsyncEnumerable())
        {
            if (keyOf(row) != Account.KeyOf(nameOf(row)))
                old.Add(row);
        }

        foreach (T row in old)
        {
            db.Attach(row).Property(key).CurrentValue = Account.KeyOf(nameOf(row));
            await db.TrySaveAsync();   // a row keeps its old key if another one already has the new
        }
    }
}
