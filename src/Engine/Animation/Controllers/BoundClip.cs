namespace Vantrel.Engine;

/// <summary>A clip, and for each of its tracks the number of what it moves in one <see cref="AnimatorRig"/>; -1 for what the model lacks.</summary>
/// <param name="shift">The share of its length at which a loop begins.</param>
internal sealed class BoundClip(AnimationClip clip, int[] nodes, int[] shapes, float shift)
{
    private NodeTrack?[]? _boneTracks;

    public AnimationClip Clip => clip;
    public int[] Nodes => nodes;
    public int[] Shapes => shapes;

    /// <summary>For a person; null for a bone that the clip leaves alone.</summary>
    public NodeTrack? TrackOf(HumanBone bone) => (_boneTracks ??= FindBoneTracks())[(int)bone];

    /// <summary>The second of the clip that shows after it has played so many times its length.</summary>
    public float SecondsAt(float lengths) => (clip.Loops ? lengths + shift - MathF.Floor(lengths + shift) : Math.Clamp(lengths, 0, 1)) * clip.Length;

    /// <summary>The events between two such times. A moment belongs to the frame that leaves it; the very end to the frame that reaches it.</summary>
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
