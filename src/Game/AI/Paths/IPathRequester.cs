namespace Vantrel.Core;

/// <summary>A client of <see cref="PathBatchSystem"/>, which writes paths into its buffer.</summary>
public interface IPathRequester
{
    /// <summary>Index in the system, which sets it; -1 if not registered.</summary>
    int PathSlot { get; set; }

    /// <summary>The start of the next path.</summary>
    Vector3 CurrentPosition { get; }

    /// <summary>Returns a buffer for at least this many points, which the system fills.</summary>
    Vector3[] AcquirePathBuffer(int count);

    /// <summary>Called when a path has been found.</summary>
    /// <param name="destination">The requested destination.</param>
    /// <param name="count">Number of points in the buffer.</param>
    void ApplyPathResult(Vector3 destination, int count);
}
