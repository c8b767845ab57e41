namespace Vantrel.Core;

/// <summary>
/// Time of damage replays, in seconds. It follows the game time. While that is paused and the player tests shells on a vehicle's armour,
/// it runs in real time.
/// </summary>
public static class DamageReplayClock
{
    /// <summary>Maximum step, so that a shot can still be seen on slow machines.</summary>
    private const float MaxFrameTime = 0.2f;

    private static readonly ShaderProperty Lead = ShaderProperty.Id("_ReplayLead");

    /// <summary>Seconds by which the time of replays is ahead of the game time.</summary>
    private static float _lead;

    public static float Now => GameTime.Now + _lead;

    /// <summary>Advances the time of replays. Called once a frame.</summary>
    /// <returns>The time that has passed for replays.</returns>
    public static float Advance()
    {
        if (GameTime.Scale > 0 || !ArmorInspectService.IsActive.Get())
            return GameTime.Delta;

        float passed = MathF.Min(GameTime.RealDelta, MaxFrameTime);
        SetLead(_lead + passed);
        return passed;
    }

    public static void Reset() => SetLead(0);

    /// <summary>Waits for some seconds of replay time.</summary>
    public static FrameWait Delay(float seconds, CancellationToken token)
    {
        float end = Now + seconds;
        return Frame.Until(() => Now >= end, token);
    }

    private static void SetLead(float lead) => ShaderGlobals.Set(Lead, _lead = lead);
}
