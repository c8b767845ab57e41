using Microsoft.Extensions.DependencyInjection;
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
            var report = new ReportCase { UserKey = name, NickName = name, Battle = [1, 2, 3] };
            cases.Add(report);
            Assert.True(await book.AddAsync(report, static () => Task.FromResult<List<byte[]>>([new byte[100], [7]]), mostBytes: 150));
        }

        await book.CloseAsync(cases[0].Id);
        await book.CloseAllAsync("Bob");
        Assert.Equal([100, 1], (await book.ReadPiecesAsync(cases[2].Id)).Select(static piece => piece.Length));

        // Nobody could judge without the designs, so all cases of a battle go together.
        Assert.True(await book.AddAsync(new ReportCase { UserKey = "Dan", NickName = "Dan", Battle = [4], Reasons = { new ReportReason(), new ReportReason() } }, static () => Task.FromResult<List<byte[]>>([new byte[100]]), mostBytes: 150));
        Assert.Equal("Dan", Assert.Single(await book.ListOpenAsync()).NickName);
    }
}
