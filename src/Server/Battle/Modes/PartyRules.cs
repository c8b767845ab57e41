using Network.Battle;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>People meet and drive about. Nobody wins, and it ends when the last one has left.</summary>
internal sealed class PartyRules(BattleRoom room, PartyGameBattleSetting setting) : ModeRules(room)
{
    public override bool CanFire => setting.CanFire;

    public override ETeam? Tick(double seconds) => null;
}
