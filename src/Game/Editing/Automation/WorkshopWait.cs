namespace Vantrel.Core.GameMode;

/// <summary>Waits until a change in a workshop is visible in its scene, with a timeout.</summary>
public static class WorkshopWait
{
    /// <summary>Timeouts of the workshops, in seconds.</summary>
    public const float VehicleSeconds = 60, MapSeconds = 120;

    /// <summary>Waits until the condition is met; false after a timeout. Returns in the same frame if the condition is already met.</summary>
    public static async Task<bool> Until(Func<bool> predicate, float timeoutSeconds, CancellationToken cancellation = default)
    {
        float deadline = GameTime.RealNow + timeoutSeconds;
        while (!predicate())
        {
            cancellation.ThrowIfCancellationRequested();
            if (GameTime.RealNow > deadline)
                return false;
            await Frame.Next(cancellation);
        }

        return true;
    }
}
