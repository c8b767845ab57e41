namespace Vantrel.Core;

/// <summary>What damaged modules take from one ability of their vehicle.</summary>
public sealed class VehicleModuleBuff(string nameKey, BuffProperty property) : IBuffCaster, IModifiableBuffCaster
{
    public Action? OnBuffValueModified { get; set; }
    public bool IsMultipleCoff => true;
    public bool IsZeroBuff { get; private set; }
    public float CoffValue { get; private set; }
    public float ConstValue => 0;

    /// <summary>False again when the unit has lost all its buffs at once.</summary>
    public bool IsApplied { get; private set; }

    public string GetBuffDisplayName() => LocalizationManager.Get(nameKey);

    /// <param name="isZeroBuff">The ability is lost.</param>
    /// <param name="coffValue">What is lost of it: -0.25 for a quarter.</param>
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
