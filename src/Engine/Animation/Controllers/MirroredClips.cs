/*
 * Builds a clip's mirror image on first request by swapping side names in track paths and
 * reflecting positions and rotations across the YZ plane.
 */
using System.Runtime.CompilerServices;

namespace Vantrel.Engine;

/// <summary>Clips of people with left and right exchanged. Each is made once, and garbage-collected together with its original.</summary>
internal static class MirroredClips
{
    private static readonly ConditionalWeakTable<AnimationClip, AnimationClip> Made = [];

    /// <summary>
    /// Shapes and events are handed over unmirrored.
    /// </summary>
    public static AnimationClip Of(AnimationClip clip) => Made.GetValue(clip, static original => new AnimationClip(original.Name, original.Length)
    {
        Loops = original.Loops,
        Nodes = [.. original.Nodes.Select(Mirror)],
        Shapes = original.Shapes,
        Events = original.Events
    });

    /// <summary>
    /// Case matters: "LeftHand" becomes "RightHand", while a path with neither word stays.
    /// Reflection in X reverses turns about Y and Z but keeps those about X.
    /// </summary>
    private static NodeTrack Mirror(NodeTrack track) => new(track.Path.Contains("Left") ? track.Path.Replace("Left", "Right") : track.Path.Replace("Right", "Left"))
    {
        Position = Changed(track.Position, static position => position with { X = -position.X }),
        Rotation = Changed(track.Rotation, static turn => turn with { Y = -turn.Y, Z = -turn.Z }),
        Scale = track.Scale
    };

    /// <summary>
    /// Both clips share the times array; only values are new.
    /// </summary>
    private static Keyframes<T>? Changed<T>(Keyframes<T>? keys, Converter<T, T> change) where T : struct =>
        keys is null ? null : new Keyframes<T>(keys.Times, Array.ConvertAll(keys.Values, change), keys.IsStepped);
}
