namespace Vantrel.Core;

/// <summary>Somebody who is told ways by <see cref="PathBatchSystem"/>.</summary>
public interface IPathRequester
{
    /// <summary>Its place in the system, which sets it; -1 without one.</summary>
    int PathSlot { get; set; }

    /// <summary>Where the way must begin.</summary>
    Vector3 CurrentPosition { get; }

    /// <summary>Room for so many points, or more. The system writes the way into it.</summary>
    Vector3[] AcquirePathBuffer(int count);

    /// <summary>The way is there.</summary>
    /// <param name="destination">Where it was asked to lead.</param>
    /// <param name="count">Its points, in the buffer.</param>
    void ApplyPathResult(Vector3 destination, int count);
}
