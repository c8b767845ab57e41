/*
 * Turns a veterancy rank into changes of a vehicle's buffed properties. SetRank copies the rank's
 * coefficients into four modifiers, and ApplyBuff attaches those to properties of the pawn, the
 * guns and the engines. The modifiers stay attached while their values change, so a later SetRank
 * takes effect through OnBuffValueModified, without a new ApplyBuff. RemoveBuff detaches what
 * ApplyBuff recorded.
 */
namespace Vantrel.Core.GameMode;

/// <summary>One modifier of a veteran's bonus. The affected properties are updated when it changes.</summary>
public sealed class RtsVeterancyModifier : IBuffCaster, IModifiableBuffCaster
{
    public Action? OnBuffValueModified { get; set; }
    public bool IsMultipleCoff => true;
    public bool IsZeroBuff => false;
    public float CoffValue { get; private set; }
    public float ConstValue => 0;

    public string GetBuffDisplayName() => "";
    public void ApplyBuff(IBuffReceiver receiver) { }
    public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt) { }

    public void SetValue(float value)
    {
        // An unchanged coefficient raises no callback: from Recruit to VeteranOne, the speed value
        // stays 0 and only the other three report a change.
        if (value == CoffValue)
            return;

        // Stored before the callback, so that a listener reading CoffValue gets the new value.
        CoffValue = value;
        OnBuffValueModified?.Invoke();
    }
}

/// <summary>A veteran takes less damage and sees further. Tanks and boats also reload sooner, and at higher ranks drive faster.</summary>
public sealed class RtsVeterancyBuff : IBuffCaster
{
    private readonly RtsVeterancyModifier _reload = new(), _damageTaken = new(), _viewRange = new(), _maxSpeed = new();
    /// <summary>
    /// One modifier can sit on several properties, such as _reload on each gun, so every pairing is
    /// recorded for removal.
    /// </summary>
    private readonly List<(BuffProperty Number, RtsVeterancyModifier Modifier)> _applied = [];

    public bool IsMultipleCoff => true;
    public bool IsZeroBuff => false;
    public float CoffValue => 0;
    public float ConstValue => 0;

    /// <summary>Empty, so that no list shows this buff: every unit has it, also before its first rank.</summary>
    public string GetBuffDisplayName() => "";

    public void SetRank(ERtsVeterancyRank rank)
    {
        RtsVeterancyBonus bonus = RtsVeterancyRules.GetBonus(rank);
        _reload.SetValue(bonus.ReloadTimeCoefficient);
        _damageTaken.SetValue(bonus.DamageTakenCoefficient);
        _viewRange.SetValue(bonus.ViewRangeCoefficient);
        _maxSpeed.SetValue(bonus.MaxSpeedCoefficient);
    }

    public void ApplyBuff(IBuffReceiver receiver)
    {
        if (receiver is BaseInitSystem { basePawn: { } pawn })
        {
            AddModifier(_damageTaken, pawn.DamageResistanceBuffedCoff);
            AddModifier(_viewRange, pawn.ViewRangeBuffedCoff);
        }

        // Other receivers keep just the damage and view bonuses added above.
        if (receiver is not VehicleInitSystem unit)
            return;

        foreach (TankFire gun in unit.vehicleComponents.tankfireList)
            AddModifier(_reload, gun.ReloadSpeedBuffedCoff);
        foreach (IVehicleSpeedModule drive in unit.GetEngines().OfType<IVehicleSpeedModule>())
            AddModifier(_maxSpeed, drive.MaxSpeedBuffedCoff);
    }

    public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        foreach ((BuffProperty number, RtsVeterancyModifier modifier) in _applied)
            number.RemoveBuff(modifier);
        // Cleared so that a second removal does nothing and a later ApplyBuff starts afresh.
        _applied.Clear();
    }

    private void AddModifier(RtsVeterancyModifier modifier, BuffProperty number)
    {
        number.AddBuff(modifier);
        _applied.Add((number, modifier));
    }
}
