namespace Vantrel.Engine;

/// <summary>Where the player hears from.</summary>
/// <param name="Position">Of the ears.</param>
/// <param name="Rotation">Where the nose points.</param>
/// <param name="Carrier">Where speeds are measured from. An eye that swings around a tank does not change the tone of the one beside it.</param>
internal readonly record struct ListenerPose(Vector3 Position, Quaternion Rotation, Vector3 Carrier);

/// <summary>What becomes of a sound on its way from its place to the ears.</summary>
internal readonly struct SoundSpatialization
{
    /// <summary>A sound that fills both ears alike is this loud in each of them.</summary>
    private const float Half = 0.7071f;

    /// <summary>A source right beside the player is still heard a little on the other side.</summary>
    private const float Width = 0.8f;

    /// <summary>From one ear around the head to the other, in seconds.</summary>
    private const float AroundHead = 0.0007f;

    /// <summary>Air swallows the highs with the square of their frequency: after so many metres it has taken half of 1 kHz.</summary>
    private const float AirReach = 1700;

    private SoundSpatialization(float left, float right, float room, int leftDelay, int rightDelay, float brightness) =>
        (Left, Right, ReverbSend, LeftDelay, RightDelay, Brightness) = (left, right, room, leftDelay, rightDelay, brightness);

    /// <summary>For sounds without a place, such as those of the interface.</summary>
    public static SoundSpatialization Inside => new(Half, Half, 0, 0, 0, 1);

    public float Left { get; }
    public float Right { get; }
    public float ReverbSend { get; }
    public int LeftDelay { get; }
    public int RightDelay { get; }
    public float Brightness { get; }

    /// <summary>Too far away to be heard.</summary>
    public bool IsSilent => Left + Right <= 0;

    /// <param name="listener">Of the player.</param>
    /// <param name="place">Where the sound is made.</param>
    /// <param name="near">Up to here it is as loud as recorded.</param>
    /// <param name="far">From here it is not heard.</param>
    public static SoundSpatialization Between(in ListenerPose listener, Vector3 place, float near, float far)
    {
        Vector3 way = place - listener.Position;
        float distance = way.Length();
        if (distance >= far)
            return default;

        // It falls off as sound does, and a little faster towards the end, so that nothing stops at a border.
        float fraction = distance / far, loudness = MathF.Min(1, near / MathF.Max(distance, 0.01f)) * (1 - fraction * fraction);

        // What is as large as it is near comes from everywhere.
        float side = distance < 0.01f ? 0 : Vector3.Dot(way / distance, Vector3.Transform(Vector3.UnitX, listener.Rotation));
        side *= Width * MathF.Min(1, distance / near);
        (float right, float left) = MathF.SinCos((side + 1) * MathF.PI / 4);
        int delay = (int)MathF.Round(MathF.Abs(side) / Width * AroundHead * Mixer.Rate);
        return new SoundSpatialization(left * loudness, right * loudness, loudness * RoomShare(distance),
            side > 0 ? delay : 0, side < 0 ? delay : 0, BrightnessAfter(distance));
    }

    /// <summary>From far away more arrives by way of hills and walls.</summary>
    private static float RoomShare(float distance) => 0.1f + 0.5f * distance / (distance + 150);

    private static float BrightnessAfter(float distance)
    {
        float limit = 1000 * MathF.Sqrt(AirReach / MathF.Max(distance, 1));
        float passed = 1 - MathF.Exp(-2 * MathF.PI * limit / Mixer.Rate);
        return passed > 0.9f ? 1 : passed;
    }
}
