namespace Vantrel.Core;

/// <summary>The purpose of a unit.</summary>
[LuaApi]
public enum InstanceNetType
{
    None = 0,
    LocalPlayer = 1,
    /// <summary>Created for a bot, a replay or another player.</summary>
    Bot = 2,
    /// <summary>On show, as in the garage.</summary>
    Garage = 3,
    /// <summary>On show after a battle.</summary>
    BattleReward = 4
}
