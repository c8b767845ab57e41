using Microsoft.EntityFrameworkCore;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class MigrationTests
{
    /// <summary>Otherwise a server that has run before would miss a column. <c>tools/migrations NAME</c> writes the step down.</summary>
    [Fact]
    public void Every_change_of_the_tables_has_its_migration()
    {
        using SqliteServerDb sqlite = new SqliteDesign().CreateDbContext([]);
        using PostgresServerDb postgres = new PostgresDesign().CreateDbContext([]);
        Assert.False(sqlite.Database.HasPendingModelChanges());
        Assert.False(postgres.Database.HasPendingModelChanges());
    }

    [Fact]
    public async Task Players_whose_names_older_servers_have_kept_are_found_and_not_mixed_up()
    {
        string data = Directory.CreateTempSubdirectory("tarnhold-server").FullName;
        await using (TestServer older = await TestServer.StartInAsync(data))
        {
            await older.RegisterAsync("O Neill");
            await using AsyncServiceScope scope = older.App.Services.CreateAsyncScope();
            foreach ((string now, string then) in new[] { ("Tank Ace", "Tank  Ace"), ("Passer", "Ｏ Neill") })
            {
                await older.RegisterAsync(now);
                await scope.ServiceProvider.GetRequiredService<ServerDb>().Set<Account>().Where(account => account.NickName == now).ExecuteUpdateAsync(
                    set => set.SetProperty(account => account.NickName, then).SetProperty(account => account.NickKey, then.ToUpperInvariant()), TestContext.Current.CancellationToken);
            }
        }

        await using (await TestServer.StartInAsync(data))
        {
            Assert.StartsWith("Tank  Ace is banned", await OperatorPipe.AskAsync(data, ["ban", "tank ace"]));
            Assert.StartsWith("O Neill is banned", await OperatorPipe.AskAsync(data, ["ban", "o neill"]));
            Assert.StartsWith("Ｏ Neill is banned", await OperatorPipe.AskAsync(data, ["ban", "Ｏ Neill"]));
        }

        Directory.Delete(data, recursive: true);
    }
}
