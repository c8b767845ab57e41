namespace Vantrel.Core.GameMode;

/// <summary>Waits until a change in a workshop can be seen in its scene, but not for ever.</summary>
public static class WorkshopWait
{
    /// <summary>How long the workshops wait at most, in seconds.</summary>
    public const float VehicleSeconds = 60, MapSeconds = 120;

    /// <summary>False if the time ran out first. A condition that holds already costs no frame.</summary>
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
