using Frontend.Runtime.Impl.GameImpl.AutoOB;
using Microsoft.Extensions.DependencyInjection;
using Network.Lobby;
using Vantrel.Core;
using Vantrel.Server;
using Xunit;
using EDamageMode = Network.Lobby.EDamageMode;

namespace Vantrel.Tests;

/// <summary>An unattended game shows online battles.</summary>
public sealed class AutomaticObserverTests
{
    [Fact]
    public void The_fullest_room_that_can_be_seen_whole_is_chosen()
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 30);
        IndexOneRoom first = Room("first", 6), locked = Room("locked", 9), empty = Room("empty", 0), full = Room("full", 16), simple = Room("simple", 9), old = Room("old", 9), strange = Room("strange", 9);
        locked.HasPassword = true;
        simple.DamageMode = EDamageMode.EDamageModeHp;
        old.MapInfo!.Version++;
        strange.VehicleInfos.Add(new VehicleMiscInfo { Guid = "nowhere" });

        Assert.True(AutoOBRoomFinder.TrySelectBest([empty, first, locked, Room("second", 6), full, simple, old, strange], out IndexOneRoom? best));
        Assert.Equal("first", best.RoomInfo!.RoomName);
        Assert.False(AutoOBRoomFinder.TrySelectBest([empty, locked], out _));
    }

    [Fact]
    public async Task It_finds_a_battle_by_itself_and_watches_it()
    {
        await using TestServer server = await TestServer.StartAsync();
        int lobby = server.App.Services.GetRequiredService<LobbyHost>().Port;
        using GameProcess player = new("Anna", "", lobby), observer = new("Observer", "", lobby);
        player.Answer();
        player.Do("login");
        player.Do("create war 2 proving-ground t34_85");
        player.Until(static report => report.IsInBattle, "the battle");

        observer.Answer();
        observer.Do("start");
        observer.Do("observe");
        observer.Until(static report => report is { IsInBattle: true, IsObserving: true }, "a battle to watch");
        observer.Do("observe");
        PlayerReport after = observer.Until(static report => !report.IsObserving, "the end");
        Assert.Empty(after.Errors);
    }

    private static IndexOneRoom Room(string name, uint players)
    {
        MapData map = MapDataManager.Instance.GetMapData("proving-ground")!;
        VehicleInfo vehicle = VehicleInfoManager.Instance.GetVehicleInfoByGuid("t34_85", checkKey: true)!;
        return new IndexOneRoom
        {
            RoomInfo = new RoomMiscInfo { RoomName = name },
            MapInfo = new MapMiscInfo { Guid = map.GetGuid(), Version = map.version },
            VehicleInfos = { new VehicleMiscInfo { Guid = "t34_85", Version = vehicle.version } },
            PlayerNumber = players,
            MaxPlayerNumber = 16
        };
    }
}
