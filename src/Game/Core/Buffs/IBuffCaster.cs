namespace Vantrel.Core;

/// <summary>Something that changes a unit while it lasts: a fire on board, a repair, a skill.</summary>
public interface IBuffCaster
{
    string GetBuffDisplayName();

    /// <summary>The coefficient multiplies with others instead of adding up.</summary>
    bool IsMultipleCoff { get; }

    /// <summary>Forces every number that it is attached to down to 0.</summary>
    bool IsZeroBuff { get; }
    float CoffValue { get; }

    /// <summary>Added to the number before the coefficients count.</summary>
    float ConstValue { get; }

    void ApplyBuff(IBuffReceiver receiver);

    /// <param name="receiver">The unit that had the buff.</param>
    /// <param name="isInterrupt">It was cut short; otherwise its time has run out.</param>
    void RemoveBuff(IBuffReceiver receiver, bool isInterrupt);
}

/// <summary>A unit that can have buffs.</summary>
public interface IBuffReceiver
{
    long GetIndex();
    bool IsLocalPlayer();
    BuffContainer? GetBuffContainer();

    /// <summary>It is a wreck: nobody works in it any more.</summary>
    bool IsDestroyed { get; }
}

/// <summary>A buff that ends by itself.</summary>
public interface IDurationBuffCaster
{
    /// <summary>Seconds left.</summary>
    float Duration { get; set; }

    /// <summary>Seconds at the start.</summary>
    float MaxDuration { get; set; }

    /// <summary>It goes on in a wreck. All others are cut short there.</summary>
    bool OutlivesUnit => false;

    /// <param name="deltaTime">Seconds since the last time.</param>
    /// <param name="isDisposed">The buff has removed itself, and nobody may touch it any more.</param>
    void OnQuarterTick(float deltaTime, out bool isDisposed);
}

/// <summary>A buff that has something to do four times a second, as long as its unit lives.</summary>
public interface IQuarterTickBuff
{
    void OnQuarterTick(float deltaTime);
}

/// <summary>A buff whose values change while it is attached.</summary>
public interface IModifiableBuffCaster
{
    Action? OnBuffValueModified { get; set; }
}

/// <summary>A buff that goes back to its pool after it was removed.</summary>
public interface IRecycleBuffCaster : IRecyable;

public interface IDurationRecycleBuffCaster : IDurationBuffCaster, IRecycleBuffCaster;

/// <summary>A buff that the display shows.</summary>
public interface IBuffIcon
{
    Texture? IconSprite { get; }
    Color IconColor { get; }
}

/// <summary>Raised with the buff that came, went or changed.</summary>
[LuaApi]
public sealed class BuffEvent : StableEvent<IBuffCaster>;
