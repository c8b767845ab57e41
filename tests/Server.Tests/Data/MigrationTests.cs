using Microsoft.EntityFrameworkCore;
using Microsoft.EntityFrameworkCore.Infrastructure;
using Microsoft.EntityFrameworkCore.Migrations;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class MigrationTests
{
    /// <summary>Without its migration, an existing database would lack a column. <c>tools/migrations NAME</c> creates it.</summary>
    [Fact]
    public void Every_change_of_the_tables_has_its_migration()
    {
        using SqliteServerDb sqlite = new SqliteServerDbFactory().CreateDbContext([]);
        using PostgresServerDb postgres = new PostgresServerDbFactory().CreateDbContext([]);
        Assert.False(sqlite.Database.HasPendingModelChanges());
        Assert.False(postgres.Database.HasPendingModelChanges());
    }

    [Fact]
    public async Task Battles_of_older_servers_are_summed_up()
    {
        string data = Directory.CreateTempSubdirectory("tarnhold-server").FullName;
        TestPlayer player;
        await using (TestServer older = await TestServer.StartInAsync(data))
        {
            player = await older.RegisterAsync("Veteran");
            foreach ((string vehicle, int kills) in new[] { ("tank", 2), ("tank", 3), ("ship", 4) })
                await player.PostAsync<object>(WebPaths.ReportBattle, new ReportBattleRequest { vehicleGuid = vehicle, kills = kills, damage = 10 });
            await using AsyncServiceScope scope = older.App.Services.CreateAsyncScope();
            ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();
            await db.GetService<IMigrator>().MigrateAsync("BattlesKnowTheirVehicleNames", TestContext.Current.CancellationToken);
            await db.Database.ExecuteSqlRawAsync("UPDATE \"Battles\" SET \"VehicleName\" = 'Tank ' || \"Kills\" WHERE \"VehicleGuid\" = 'tank'", TestContext.Current.CancellationToken);
        }

        await using (TestServer newer = await TestServer.StartInAsync(data))
        {
            await using AsyncServiceScope scope = newer.App.Services.CreateAsyncScope();
            BattleStats stats = scope.ServiceProvider.GetRequiredService<BattleStats>();
            Assert.Equal([("tank", "Tank 3", 2, 5, 20L), ("ship", "", 1, 4, 10L)], (await stats.RowsAsync(player.Id)).Select(static row => (row.vehicleGuid, row.displayName, row.battles, row.kills, row.damage)));
            Assert.Equal(3, (await stats.SummaryAsync<BattleStatsSummaryContent>(player.Id)).battles);
        }

        Directory.Delete(data, recursive: true);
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
