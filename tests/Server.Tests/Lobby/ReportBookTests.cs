/*
 * Checks how ReportStore keeps cases together with the designs of their battles, using the store
 * of a started TestServer. The first test adds cases under a small byte limit and closes some of
 * them, to see which designs remain. The second removes a player's account, then moves a fake
 * clock past the lifetime of recordings. Results are read through ListOpenAsync and
 * ReadPiecesAsync, and at the end also from the raw database file.
 */
using System.Text;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Time.Testing;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

public sealed class ReportBookTests
{
    [Fact]
    public async Task Reports_from_one_battle_share_its_designs()
    {
        await using TestServer server = await TestServer.StartAsync();
        ReportStore book = server.App.Services.GetRequiredService<ReportStore>();
        var cases = new List<ReportCase>();
        foreach (string name in new[] { "Ann", "Bob", "Cat" })
        {
            // All three cases name the same battle and bring the same 101 bytes. Counted once,
            // these fit into the 150 allowed; counted for each case, two would already make 202
            // and the assertion below would fail.
            var report = new ReportCase { UserKey = name, NickName = name, Battle = [1, 2, 3] };
            cases.Add(report);
            Assert.True(await book.AddAsync(report, static () => Task.FromResult<List<byte[]>>([new byte[100], [7]]), mostBytes: 150));
        }

        await book.CloseAsync(cases[0].Id);
        await book.CloseAllAsync("Bob");
        Assert.Equal([100, 1], (await book.ReadPiecesAsync(cases[2].Id)).Select(static piece => piece.Length));

        // Nobody could judge without the designs, so all cases of a battle go together.
        Assert.True(await book.AddAsync(new ReportCase { UserKey = "Dan", NickName = "Dan", Battle = [4], Reasons = { new ReportReason(), new ReportReason() } }, static () => Task.FromResult<List<byte[]>>([new byte[100]]), mostBytes: 150));
        // Dan's 100 bytes and the 101 kept for Cat make 201, above 150, so Cat's case had to go.
        // Dan's case has two reasons, Cat's has none.
        Assert.Equal("Dan", Assert.Single(await book.ListOpenAsync()).NickName);
    }

    [Fact]
    public async Task A_deleted_account_leaves_no_report_and_no_email_behind()
    {
        string data = Directory.CreateTempSubdirectory("tarnhold-server").FullName;
        var time = new FakeTimeProvider(DateTimeOffset.FromUnixTimeSeconds(1_800_000_000));
        string email;
        await using (TestServer server = await TestServer.StartInAsync(data, services => services.AddSingleton<TimeProvider>(time)))
        {
            TestPlayer player = await server.RegisterAsync("Gone");
            email = player.Email;
            ReportStore book = server.App.Services.GetRequiredService<ReportStore>();
            foreach (string key in new[] { LobbyUser.AccountPrefix + player.Id, "guest" })
                await book.AddAsync(new ReportCase { UserKey = key, NickName = key }, static () => Task.FromResult<List<byte[]>>([]), mostBytes: 0);
            await using (AsyncServiceScope scope = server.App.Services.CreateAsyncScope())
                await scope.ServiceProvider.GetRequiredService<AccountRemoval>().RemoveAsync(player.Id);
            Assert.Equal("guest", Assert.Single(await book.ListOpenAsync()).NickName);

            // A guest's report ends with the recording.
            time.Advance(TimeSpan.FromDays(new BattleSettings().RecordingDays + 1));
            Assert.Empty(await book.ListOpenAsync());
        }

        string database = Path.Combine(data, "server.db");
        // The server is disposed by now. Latin-1 maps each byte to one character, so text can be
        // searched for in a binary file.
        if (File.Exists(database))
            Assert.DoesNotContain(email, Encoding.Latin1.GetString(await File.ReadAllBytesAsync(database, TestContext.Current.CancellationToken)), StringComparison.OrdinalIgnoreCase);
        Directory.Delete(data, recursive: true);
    }
}
