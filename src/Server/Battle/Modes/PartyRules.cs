using Network.Battle;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>Free driving, without a winner. The battle ends some time after the last player has left.</summary>
internal sealed class PartyRules(BattleRoom room, PartyGameBattleSetting setting) : ModeRules(room)
{
    public override bool CanFire => setting.CanFire;

    public override ETeam? Tick(double seconds) => null;
}
