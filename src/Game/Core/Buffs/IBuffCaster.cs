namespace Vantrel.Core;

/// <summary>An effect on a unit: a fire on board, a repair, a skill, equipment.</summary>
public interface IBuffCaster
{
    string GetBuffDisplayName();

    /// <summary>Whether the coefficient is multiplied with those of other buffs. If false, it is added to them.</summary>
    bool IsMultipleCoff { get; }

    /// <summary>Whether the buff sets every attached property to 0.</summary>
    bool IsZeroBuff { get; }
    float CoffValue { get; }

    /// <summary>Constant that is added to the property's value before the coefficients apply.</summary>
    float ConstValue { get; }

    void ApplyBuff(IBuffReceiver receiver);

    /// <param name="receiver">The unit that had the buff.</param>
    /// <param name="isInterrupt">True if it was cut short.</param>
    void RemoveBuff(IBuffReceiver receiver, bool isInterrupt);
}

/// <summary>A unit that can have buffs.</summary>
public interface IBuffReceiver
{
    long GetIndex();
    bool IsLocalPlayer();
    BuffContainer? GetBuffContainer();

    /// <summary>Whether the unit is dead, or has left the scene.</summary>
    bool IsDestroyed { get; }
}

/// <summary>A buff with a duration.</summary>
public interface IDurationBuffCaster
{
    /// <summary>Seconds left.</summary>
    float Duration { get; set; }

    /// <summary>Total duration in seconds.</summary>
    float MaxDuration { get; set; }

    /// <summary>Whether the buff continues when its unit becomes a wreck. If false, it is cut short then.</summary>
    bool OutlivesUnit => false;

    /// <param name="deltaTime">Seconds since the last tick.</param>
    /// <param name="isDisposed">True if the buff has removed itself, or counts its time down itself.</param>
    void OnQuarterTick(float deltaTime, out bool isDisposed);
}

/// <summary>A buff with an update four times a second, as long as its unit lives.</summary>
public interface IQuarterTickBuff
{
    void OnQuarterTick(float deltaTime);
}

/// <summary>A buff whose values change while it is attached.</summary>
public interface IModifiableBuffCaster
{
    Action? OnBuffValueModified { get; set; }
}

/// <summary>A buff that returns to its pool after its removal.</summary>
public interface IRecycleBuffCaster : IRecyable;

public interface IDurationRecycleBuffCaster : IDurationBuffCaster, IRecycleBuffCaster;

/// <summary>A buff with an icon on the HUD.</summary>
public interface IBuffIcon
{
    Texture? IconSprite { get; }
    Color IconColor { get; }
}

/// <summary>Raised with the buff that came or went.</summary>
[LuaApi]
public sealed class BuffEvent : StableEvent<IBuffCaster>;
