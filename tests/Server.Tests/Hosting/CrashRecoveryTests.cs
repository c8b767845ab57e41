using Microsoft.EntityFrameworkCore;
using Microsoft.EntityFrameworkCore.Infrastructure;
using Microsoft.EntityFrameworkCore.Migrations;
using Microsoft.EntityFrameworkCore.Storage;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Server;
using WorkshopNetwork.Lobby;
using Xunit;

namespace Vantrel.Tests.Hosting;

public sealed class CrashRecoveryTests
{
    [Fact]
    public async Task An_upload_is_finished_or_forgotten_at_the_next_start()
    {
        string data = Directory.CreateTempSubdirectory("tarnhold-server").FullName;
        string incoming = Path.Combine(data, "files", "new"), place;
        StoredFile file;
        await using (TestServer server = await TestServer.StartInAsync(data))
        {
            (file, place) = await UseAsync(server, async files =>
            {
                StoredFile kept = await files.AddAsync(null, "kept", new MemoryStream([1, 2, 3]));
                return (kept, files.PathOf(kept));
            });
            Assert.Empty(Directory.GetFiles(incoming));
        }

        // Pretend that the server was killed twice during an upload: once right after the file was stored in the database, and once before that.
        File.Move(place, Path.Combine(incoming, file.Id));
        File.WriteAllText(Path.Combine(incoming, Tickets.NewRandomId()), "half");
        string[] others = [Path.Combine(incoming, "a new song"), Path.Combine(data, "tmp", "notes")];
        foreach (string other in others)
        {
            Directory.CreateDirectory(Path.GetDirectoryName(other)!);
            File.WriteAllText(other, "of whoever has lent the folder to the server");
        }

        await using (TestServer server = await TestServer.StartInAsync(data))
        {
            Assert.Equal(others[0], Assert.Single(Directory.GetFiles(incoming)));
            Assert.True(File.Exists(others[1]));
            Assert.Equal([1, 2, 3], File.ReadAllBytes(place));
        }

        // The data comes from Windows, where "aB" and "Ab" are one folder.
        string twin = string.Concat(file.Id[..2].Select(static c => char.IsUpper(c) ? char.ToLowerInvariant(c) : char.ToUpperInvariant(c)));
        File.Move(place, Path.Combine(Directory.CreateDirectory(Path.Combine(data, "files", twin)).FullName, file.Id));
        await using (await TestServer.StartInAsync(data))
            Assert.Equal([1, 2, 3], File.ReadAllBytes(place));

        Directory.Delete(data, recursive: true);
    }

    [Fact]
    public async Task Whoever_was_ended_while_the_database_was_brought_up_to_date_starts_again()
    {
        string data = Directory.CreateTempSubdirectory("tarnhold-server").FullName;
        await using (TestServer server = await TestServer.StartInAsync(data))
        {
            await using AsyncServiceScope scope = server.App.Services.CreateAsyncScope();
            ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();

            // PostgreSQL locks only within a transaction.
            await using IDbContextTransaction migration = await db.Database.BeginTransactionAsync(TestContext.Current.CancellationToken);
            await db.GetService<IHistoryRepository>().AcquireDatabaseLockAsync(TestContext.Current.CancellationToken);
            await migration.CommitAsync(TestContext.Current.CancellationToken);
        }

        await using (TestServer server = await TestServer.StartInAsync(data).WaitAsync(TimeSpan.FromMinutes(1), TimeProvider.System, TestContext.Current.CancellationToken))
            Assert.NotEmpty(server.Address);
        Directory.Delete(data, recursive: true);
    }

    [Fact]
    public async Task A_new_server_that_was_ended_among_its_samples_offers_the_others_after_the_next_start()
    {
        string data = Directory.CreateTempSubdirectory("tarnhold-server").FullName, shelf = Directory.CreateTempSubdirectory("tarnhold-samples").FullName;
        await StartAsync("first");

        // Pretend that the first start was interrupted here.
        File.WriteAllText(Path.Combine(data, "samples-unfinished"), "");
        await StartAsync("first", "second");
        await StartAsync("first", "second", "new on the shelf");

        await using (TestServer server = await TestServer.StartInAsync(data))
        {
            await using AsyncServiceScope scope = server.App.Services.CreateAsyncScope();
            Assert.Equal(["first", "second"], (await scope.ServiceProvider.GetRequiredService<SharedDesigns>().ListAsync(DesignForm.Json, EUgcType.EUgcTypeMap)).Select(static map => map.Name).Order());
        }

        Directory.Delete(data, recursive: true);
        Directory.Delete(shelf, recursive: true);

        async Task StartAsync(params string[] maps)
        {
            foreach (string map in maps)
                File.WriteAllText(Path.Combine(shelf, map), $$"""{"definedName":"{{map}}","rules":[{"ruleGuid":"a","itemGuid":"barn"}]}""");
            File.WriteAllText(Path.Combine(shelf, SampleList.FileName), WebJson.Write(new SampleList { maps = [.. maps.Select(static map => new SampleDesign { name = map, json = map })] }));
            await using TestServer server = await TestServer.StartInAsync(data, null, "--Workshop:Samples", shelf);
        }
    }

    [Fact]
    public async Task A_second_server_on_the_same_data_does_not_start_and_leaves_database_and_uploads_alone()
    {
        await using TestServer first = await TestServer.StartAsync();
        string[] running = [Path.Combine(first.Data, "files", "new", Tickets.NewRandomId()), Path.Combine(first.App.Services.GetRequiredService<Uploads>().Folder, "half")];
        foreach (string file in running)
        {
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllText(file, "half");
        }

        // For the second server, this database has still to be migrated.
        await using (AsyncServiceScope scope = first.App.Services.CreateAsyncScope())
            await scope.ServiceProvider.GetRequiredService<ServerDb>().Database.ExecuteSqlRawAsync("DELETE FROM \"__EFMigrationsHistory\"", TestContext.Current.CancellationToken);
        string[] settings = ["--Data", first.Data, "--DataPatience", "0", "--ConnectionString", TestServer.DatabaseFor(first.Data), "--Lobby:Port", "0", "--Battle:Port", "0", "--Workshop:Port", "0", "--urls", "http://127.0.0.1:0"];
        await Assert.ThrowsAsync<InvalidOperationException>(() => ServerHost.CreateAsync(settings));
        Assert.All(running, static file => Assert.True(File.Exists(file)));
    }

    private static async Task<T> UseAsync<T>(TestServer server, Func<FileStore, Task<T>> use)
    {
        await using AsyncServiceScope scope = server.App.Services.CreateAsyncScope();
        return await use(scope.ServiceProvider.GetRequiredService<FileStore>());
    }
}
