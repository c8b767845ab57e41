namespace Vantrel.Core;

/// <summary>The effect of damaged modules on one ability of their unit.</summary>
public sealed class VehicleModuleBuff(string nameKey, BuffProperty property) : IBuffCaster, IModifiableBuffCaster
{
    public Action? OnBuffValueModified { get; set; }
    public bool IsMultipleCoff => true;
    public bool IsZeroBuff { get; private set; }
    public float CoffValue { get; private set; }
    public float ConstValue => 0;

    /// <summary>Whether the unit has the buff now. Also false after the unit has lost all its buffs at once.</summary>
    public bool IsApplied { get; private set; }

    public string GetBuffDisplayName() => LocalizationManager.Get(nameKey);

    /// <param name="isZeroBuff">Whether the ability is lost completely.</param>
    /// <param name="coffValue">Change of the ability: -0.25 for the loss of a quarter.</param>
    public void RefreshBuffValues(bool isZeroBuff, float coffValue)
    {
        IsZeroBuff = isZeroBuff;
        CoffValue = coffValue;
        OnBuffValueModified?.Invoke();
    }

    public void ApplyBuff(IBuffReceiver receiver)
    {
        property.AddBuff(this);
        IsApplied = true;
    }

    public void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        property.RemoveBuff(this);
        IsApplied = false;
    }
}
