namespace Vantrel.Core;

/// <summary>
/// The time of damage replays, in seconds. It passes with the battle's. While that stands still and the player tries shells on a
/// vehicle's armour, it goes on in real time.
/// </summary>
public static class DamageReplayClock
{
    /// <summary>While a slow machine makes one picture, no more than this passes, or nothing of a shot would be seen.</summary>
    private const float MaxFrameTime = 0.2f;

    private static readonly ShaderProperty Lead = ShaderProperty.Id("_ReplayLead");

    /// <summary>So far it is ahead of the battle's time.</summary>
    private static float _lead;

    public static float Now => GameTime.Now + _lead;

    /// <summary>Called once a frame.</summary>
    /// <returns>How much time has passed for replays.</returns>
    public static float Advance()
    {
        if (GameTime.Scale > 0 || !ArmorInspectService.IsActive.Get())
            return GameTime.Delta;

        float passed = MathF.Min(GameTime.RealDelta, MaxFrameTime);
        SetLead(_lead + passed);
        return passed;
    }

    public static void Reset() => SetLead(0);

    /// <summary>For some seconds of this time.</summary>
    public static FrameWait Delay(float seconds, CancellationToken token)
    {
        float end = Now + seconds;
        return Frame.Until(() => Now >= end, token);
    }

    private static void SetLead(float lead) => ShaderGlobals.Set(Lead, _lead = lead);
}
