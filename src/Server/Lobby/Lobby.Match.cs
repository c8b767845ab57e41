/*
 * Turns a group of waiting players into a battle room and sends them there. StartMatchAsync builds
 * the content from the map and the players' vehicles, and awaits OpenRoomAsync while the players
 * stay in the queue. Only then does it take them out, so that those who left during the wait are
 * skipped.
 */
using Network.Battle;
using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

// Opens matches as rooms like any other.
public sealed partial class Lobby
{
    /// <summary>
    /// The group must not be empty: the room counts towards the limit of the first player's subnet.
    /// </summary>
    private async Task StartMatchAsync(IReadOnlyList<MatchPlayer> group, MapMiscInfo map)
    {
        // Bots take the places that the group leaves free: if MatchPlayers is 10, a group of 7
        // gets 3 bots. A larger group gets 0, as a negative number must not reach the cast to
        // uint.
        var content = new OneRoom
        {
            RoomInfo = new RoomMiscInfo { RoomName = RoomMiscInfo.AutoMatched },
            MapInfo = map,

            // Use the rules that are the default in the game.
            GameModeInfo = new GameModeInfo
            {
                DamageMode = EDamageMode.EDamageModeModuleBase,
                ShellStrength = EShellStrength.EShellStrengthStandard,
                RepairTimeCoff = 1,
                IsAllowAutoAim = true,
                IsDisplayPenetration = true,
                RangeFinder = EGameDifficult.EGameDifficultRealistic,
                ZoomRatio = EGameDifficult.EGameDifficultRealistic,
                BotSmoke = true
            },
            BattleModeSetting = new BattleModeSetting
            {
                BattleMode = EBattleMode.EBattleModeStandardWar,
                BaseGameBattleSetting = new BaseGameBattleSetting { BotNumber = (uint)Math.Max(Settings.MatchPlayers - group.Count, 0) },
                OptStandardWarGameBattleSetting = new StandardWarGameBattleSetting()
            }
        };
        // A vehicle that several players bring is listed once here; QueueOf still names it for
        // each of them.
        content.VehicleInfos.AddRange(group.SelectMany(static player => player.Vehicles).DistinctBy(static vehicle => vehicle.Guid));

        (ErrorCode error, LobbyRoom? room) = await OpenRoomAsync(content, password: "", creator: null, group.Select(QueueOf).ToArray(), subnet: group[0].Peer.Link.Subnet);
        foreach (MatchPlayer player in group)
        {
            // Skip players who have left the queue meanwhile.
            if (!_match.Leave(player.Peer))
                continue;

            if (room is null)
                player.Peer.Send(new RspMatch { ErrorCode = error });

            // Send this even if there is no room: only on this answer does the game show that the waiting is over.
            player.Peer.Send(new RspMatch { ErrorCode = ErrorCode.ErrorCodeSuccess, MatchResponse = EMatchResponse.EMatchResponseCancel });
            // The player has left the queue above, so SendToBattle does not send the cancellation
            // again.
            if (room is not null)
                SendToBattle(player.Peer, room);
        }
    }

    private static UserVehicleQueue QueueOf(MatchPlayer player)
    {
        var queue = new UserVehicleQueue { UserToken = player.Peer.User?.Key ?? "" };
        queue.Vehicles.AddRange(player.Vehicles.Select(static vehicle => new VehicleQueue { VehicleInfo = vehicle, UseNumber = 1 }));
        return queue;
    }
}
