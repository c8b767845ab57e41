/*
 * Converts the damage and kills of a unit's pawn into experience and keeps its buff in step with
 * its rank. OnActivate requires a player whose vehicle already has a pawn. Experience and rank
 * live in the RtsUnitInfo, so they outlast this component, while the buff is dropped on
 * deactivation.
 */
using Vantrel.Core.Interface;

namespace Vantrel.Core.GameMode;

public struct RtsVeterancyConfig
{
    public RtsUnitInfo Unit;
}

/// <summary>Records the experience of a commander's unit, and applies the bonus of its rank.</summary>
public sealed class RtsVeterancyComponent : GameComponent<RtsVeterancyConfig>
{
    private RtsVeterancyBuff? _buff;
    private BaseInitSystem _vehicle = null!;
    private IPawn _pawn = null!;

    public override void OnActivate()
    {
        _vehicle = Config.Unit.Player!.Vehicle!;
        _pawn = _vehicle.basePawn!;
        _buff = new RtsVeterancyBuff();
        // A unit that already holds a rank gets its bonus at once.
        _buff.SetRank(Config.Unit.VeterancyRank);
        _vehicle.VehicleBuffContainer?.AddBuff(_buff);
    }

    public override void AddListeners()
    {
        Listen(_pawn.totalDamage, OnDamageDealt);
        Listen(_pawn.totalDestroyed, OnEnemyDestroyed);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        _vehicle.VehicleBuffContainer?.Drop(ref _buff, interrupted: true);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_buff, _vehicle, _pawn) = (null, null!, null!);
    }

    public void AddExperience(int amount)
    {
        int total = Config.Unit.VeterancyExperience + amount;
        // SetVeterancy stores the total even if the rank stays; the buff changes only with the
        // rank.
        if (amount > 0 && Config.Unit.SetVeterancy(total, RtsVeterancyRules.GetRank(total)))
            _buff?.SetRank(Config.Unit.VeterancyRank);
    }

    private void OnDamageDealt(int before, int total) => AddExperience(total - before);
    /// <summary>
    /// One kill gives 500, enough to lift a recruit to VeteranOne.
    /// </summary>
    private void OnEnemyDestroyed(int before, int total) => AddExperience((total - before) * RtsVeterancyRules.KillExperience);
}
