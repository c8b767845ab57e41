namespace Vantrel.Core.Replay;

/// <summary>Shows that a unit has a buff, and for how much longer. It changes nothing, and only the replay ends it.</summary>
public sealed class ReplayPresentationBuff : PresentationBuff
{
    /// <summary>Duration of buffs without a time limit.</summary>
    public const float NoExpiry = float.MaxValue;

    public int BuffInstanceId { get; private set; }

    /// <param name="instanceId">Distinguishes the buffs of one unit.</param>
    /// <param name="type">Determines name and icon.</param>
    /// <param name="duration">In seconds.</param>
    public void Configure(int instanceId, EBuffTypeId type, float duration)
    {
        (BuffInstanceId, Duration, MaxDuration) = (instanceId, duration, duration);
        Show(type);
    }

    /// <summary>Counts down itself; otherwise the unit would end the buff at 0.</summary>
    public override void OnQuarterTick(float deltaTime, out bool isDisposed)
    {
        Duration = MathF.Max(0, Duration - deltaTime);
        isDisposed = true;
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        BuffInstanceId = 0;
    }
}
