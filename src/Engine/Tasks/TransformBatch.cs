namespace Vantrel.Engine;

/// <summary>Where something stands in the world.</summary>
public record struct WorldPose(Vector3 Position, Quaternion Rotation);

/// <summary>Work on the poses of a <see cref="TransformBatch"/>, one object at a time.</summary>
public interface ITransformJob
{
    void Execute(int index, ref WorldPose pose);
}

/// <summary>
/// Objects that jobs move: belt links, wheels, track bones. Jobs see only poses; the scene gets them back in one pass when
/// the last job on the batch is completed. Objects of a batch must not hang below one another.
/// </summary>
public sealed class TransformBatch
{
    private readonly List<Transform?> _targets = [];
    private WorldPose[] _poses = [];
    private int _openJobs;

    public int Count => _targets.Count;

    internal Span<WorldPose> Poses => _poses.AsSpan(0, Count);

    /// <summary>Null keeps a place free: jobs run for it, but nothing moves.</summary>
    public void Add(Transform? target)
    {
        ThrowIfBusy();
        _targets.Add(target);
        if (_poses.Length < Count)
            Array.Resize(ref _poses, Math.Max(16, _poses.Length * 2));
        _poses[Count - 1] = new WorldPose(Vector3.Zero, Quaternion.Identity);
    }

    public void Clear()
    {
        ThrowIfBusy();
        _targets.Clear();
    }

    internal void BeginJob()
    {
        // A second job continues with what the first one leaves.
        if (_openJobs++ > 0)
            return;

        for (int i = 0; i < Count; i++)
        {
            if (_targets[i] is { Object.IsGone: false } target)
                _poses[i] = new WorldPose(target.Position, target.Rotation);
        }
    }

    internal void EndJob()
    {
        if (--_openJobs > 0)
            return;

        for (int i = 0; i < Count; i++)
        {
            if (_targets[i] is { Object.IsGone: false } target)
                target.SetPose(_poses[i].Position, _poses[i].Rotation);
        }
    }

    private void ThrowIfBusy()
    {
        if (_openJobs > 0)
            throw new InvalidOperationException("A job works on this batch of objects. Complete it before changing the list.");
    }
}
