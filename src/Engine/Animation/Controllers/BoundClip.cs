namespace Vantrel.Engine;

/// <summary>
/// A clip bound to an <see cref="AnimatorRig"/>: for each of its tracks the index of the node or shape there; -1 for what the model lacks.
/// </summary>
/// <param name="shift">Normalised time at which a loop begins.</param>
internal sealed class BoundClip(AnimationClip clip, int[] nodes, int[] shapes, float shift)
{
    private NodeTrack?[]? _boneTracks;

    public AnimationClip Clip => clip;
    public int[] Nodes => nodes;
    public int[] Shapes => shapes;

    /// <summary>Track of a person's bone; null for a bone that the clip leaves alone.</summary>
    public NodeTrack? TrackOf(HumanBone bone) => (_boneTracks ??= FindBoneTracks())[(int)bone];

    /// <summary>Converts a normalised time, which counts on beyond 1, into seconds of the clip.</summary>
    public float SecondsAt(float lengths) => (clip.Loops ? lengths + shift - MathF.Floor(lengths + shift) : Math.Clamp(lengths, 0, 1)) * clip.Length;

    /// <summary>Collects the events between two normalised times. The earlier time is included, the later one is not.</summary>
    public void CollectEvents(float from, float to, List<ClipEvent> into)
    {
        if (clip.Length <= 0)
            return;

        (float early, float late) = from <= to ? (from, to) : (to, from);
        foreach (ClipEvent moment in clip.Events)
        {
            float at = moment.Time / clip.Length - shift;
            if (clip.Loops)
                at += MathF.Ceiling(early - at);
            if (at >= early && at < late)
                into.Add(moment);
        }
    }

    private NodeTrack?[] FindBoneTracks()
    {
        var tracks = new NodeTrack?[Humanoid.BoneCount];
        foreach (NodeTrack track in clip.Nodes)
        {
            if (Humanoid.TryParse(track.NodeName, out HumanBone bone))
                tracks[(int)bone] = track;
        }

        return tracks;
    }
}
