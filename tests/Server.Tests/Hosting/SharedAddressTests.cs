using System.Collections.Concurrent;
using System.Diagnostics;
using System.IO.Compression;
using System.IO.Hashing;
using System.Net;
using System.Text;
using Microsoft.EntityFrameworkCore;
using Microsoft.Extensions.DependencyInjection;
using Network.Battle;
using Network.Common;
using Network.Lobby;
using Network.ServerRpc;
using Vantrel.Server;
using Xunit;

namespace Vantrel.Tests;

/// <summary>Many limits of a server count by address. A school, a club or a party behind a single address must not notice.</summary>
public sealed class SharedAddressTests(ITestOutputHelper output)
{
    private const int Friends = 30, InRoom = 5, Rounds = 1;

    private double _slowest;

    [Fact]
    public async Task Thirty_friends_at_one_address_are_never_refused()
    {
        // Use the usual limits, which other tests raise. An evening takes only seconds here, so rooms end correspondingly sooner.
        var usual = new WebSettings();
        await using TestServer server = await TestServer.StartAsync(null, "--Web:AccountsPerDay", $"{usual.AccountsPerDay}", "--Web:LoginsPerMinute", $"{usual.LoginsPerMinute}",
            "--Web:UploadsPerMinute", $"{usual.UploadsPerMinute}", "--Web:RequestsPerSecond", $"{usual.RequestsPerSecond}", "--Battle:EmptyRoomLife", "2");
        string host = "", post = "";
        await using (AsyncServiceScope scope = server.App.Services.CreateAsyncScope())
        {
            ServerDb db = scope.ServiceProvider.GetRequiredService<ServerDb>();
            var news = new ForumPost { Category = "general", Titles = { ["en-US"] = "Party" }, Texts = { ["en-US"] = "Tonight!" } };
            var clan = new Clan { Name = "Party", NameKey = "party" };
            db.AddRange(news, clan);
            await db.SaveChangesAsync(TestContext.Current.CancellationToken);
            (host, post) = (clan.Id, news.Id);
        }

        string[] tokens = await Task.WhenAll(Enumerable.Range(0, Friends).Select(number => VisitAsync(server, number, host, post)));
        int port = server.App.Services.GetRequiredService<LobbyHost>().Port;
        BlockingCollection<uint>[] rooms = [.. Enumerable.Range(0, Friends / InRoom).Select(static _ => new BlockingCollection<uint>())];
        for (int round = 0; round < Rounds; round++)
        {
            string[] tickets = await Task.WhenAll(tokens.Select(async token => (await server.PostAsync<TicketContent>(WebPaths.LobbyTicket, new object(), token)).content!.ticket));
            await Task.WhenAll(tickets.Select((ticket, number) => Task.Factory.StartNew(() => Play(port, number, ticket, rooms[number % rooms.Length]), TaskCreationOptions.LongRunning)));
        }

        output.WriteLine($"The slowest answer in a battle took {_slowest:F0} ms.");
    }

    /// <summary>Registers a friend, who leaves something in many parts of the site.</summary>
    /// <returns>The friend's token.</returns>
    private static async Task<string> VisitAsync(TestServer server, int number, string clan, string post)
    {
        using var browser = new Browser(server);
        await browser.RegisterAsync($"Friend{number}");
        Assert.Equal("/account", browser.Place);
        string token = (await server.PostAsync<TokenPairContent>(WebPaths.Login, new LoginRequest { email = $"Friend{number}@example.org", password = TestServer.Password })).content!.accessToken;

        string design = Convert.ToBase64String(Encoding.UTF8.GetBytes($$"""{"guid":"m{{number}}","definedName":"Map {{number}}","rules":[{"ruleGuid":"a","itemGuid":"barn"}]}"""));
        Assert.Equal(WebCode.Ok, (await server.PostAsync<ShareCodeResponse>(WebPaths.UploadMap, new Base64UploadRequest { base64 = design }, token)).code);
        await browser.OpenAsync("/publish");
        await browser.SendAsync("/publish", [("archive", "Package.zip", Package())], ("name", $"Package {number}"), ("description", ""), ("changelog", ""), ("tags", ""));
        Assert.StartsWith("/workshop-pack/", browser.Place);
        for (int i = 0; i < 5; i++)
        {
            await browser.OpenAsync($"/forum/post/{post}");
            await browser.SendAsync($"/forum/post/{post}?handler=Comment", ("text", $"Friend {number} says {i}"));
            Assert.Equal(HttpStatusCode.OK, browser.Status);
            Assert.Equal(WebCode.Ok, (await server.PostAsync<object>(WebPaths.ReportBattle, new ReportBattleRequest { vehicleGuid = "tank", kills = i }, token)).code);
        }

        Assert.Equal(WebCode.Ok, (await server.PostAsync<object>(WebPaths.ClanJoin, new ClanJoinRequest { clanId = clan }, token)).code);
        using var chat = new ChatCaller(server);
        await chat.ConnectAsync();
        await chat.SendAsync($$"""40/rt,{"token":"{{token}}"}""");
        for (int i = 0; i < 5; i++)
        {
            await chat.SendAsync($$"""42/rt,{{i}}["chat:clan:send",{"clanId":"{{clan}}","text":"line {{i}} of {{number}}"}]""");
            string? answer;
            do
            {
                answer = await chat.NextAsync();
            }
            while (answer?.StartsWith("43", StringComparison.Ordinal) == false);
            Assert.Contains("\"ok\":true", answer);
        }

        return token;
    }

    /// <summary>
    /// Plays a match, then in a room with a map that one of the friends has built. Each player leaves the room and comes back.
    /// </summary>
    private void Play(int port, int number, string ticket, BlockingCollection<uint> room)
    {
        using var lobby = new UdpTestClient(port);
        Assert.Equal(ErrorCode.ErrorCodeSuccess, lobby.Ask<RspLogIn>(new CmdLogIn { AppVerInfo = ScriptedPlayer.Version, LoginLogInAccount = new LogInAccount { DeviceUid = $"device {number}", AccessToken = ticket } }).ErrorCode);
        lobby.Send(new CmdJoinMatch { PickMap = new MapMiscInfo { Guid = "map" }, PickVehicles = { ScriptedPlayer.Vehicle("tank") } });
        Fight(lobby.Take<RspConnectBattleServer>(other =>
        {
            if (other is RspCanMatch question)
                lobby.Send(new CmdConfirmCanMatch { PeerId = question.PeerId, MapCanMatch = true, VehicleCanMatch = true });
        }));

        if (number < Friends / InRoom)
        {
            byte[] map = new byte[100_000];
            new Random(number).NextBytes(map);
            uint hash = XxHash32.HashToUInt32(map);
            Assert.Equal(ErrorCode.ErrorCodeSuccess, lobby.Ask<RspUploadBinary>(new CmdUploadBinary { Hash = hash, Buffer = map }).ErrorCode);
            OneRoom content = ScriptedPlayer.NewRoom(bots: 10);
            content.OptUserDefinedData = new RoomUserDefinedData { MapUserDefined = new BinaryData { HashLists = [hash] } };
            Assert.Equal(ErrorCode.ErrorCodeSuccess, lobby.Ask<RspCreateRoom>(new CmdCreateRoom { OneRoom = content }).ErrorCode);
            RspConnectBattleServer own = lobby.Take<RspConnectBattleServer>();
            for (int i = 0; i < InRoom; i++)
                room.Add(own.RoomUid);
            Fight(own);
        }

        Assert.True(room.TryTake(out uint uid, TimeSpan.FromSeconds(30)), "nobody has opened the room");
        for (int i = 0; i < 2; i++)
        {
            lobby.Send(new CmdJoinRoom { RoomUid = uid });
            RspConnectBattleServer place = lobby.Take<RspConnectBattleServer>();
            Assert.Equal(ErrorCode.ErrorCodeSuccess, place.ErrorCode);
            uint hash = place.OneRoom!.OptUserDefinedData!.MapUserDefined!.HashLists![0];
            Assert.Equal(hash, XxHash32.HashToUInt32(lobby.Ask<RspQueryBinary>(new CmdQueryBinary { Hash = hash }).Buffer!));
            Fight(place);
        }
    }

    private void Fight(RspConnectBattleServer place)
    {
        using var battle = new UdpTestClient(place.BattleServer!.Port);
        Assert.Equal(ErrorCode.ErrorCodeSuccess, battle.Ask<RspJoinBattleRoom>(new CmdJoinBattleRoom { RoomUid = place.RoomUid, AppVerInfo = ScriptedPlayer.Version, JoinTicket = place.JoinTicket }).ErrorCode);
        for (int i = 0; i < 20; i++)
        {
            long asked = Stopwatch.GetTimestamp();
            battle.Ask<RspHeartBeat>(new CmdHeartBeat());
            _slowest = Math.Max(_slowest, Stopwatch.GetElapsedTime(asked).TotalMilliseconds);
            Thread.Sleep(20);
        }
    }

    private static byte[] Package()
    {
        var bytes = new MemoryStream();
        using (var zip = new ZipArchive(bytes, ZipArchiveMode.Create))
        {
            using Stream file = zip.CreateEntry("readme.txt").Open();
            file.Write("Hello"u8);
        }

        return bytes.ToArray();
    }
}
