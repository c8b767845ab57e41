namespace Vantrel.Engine;

/// <summary>Pose of the listener.</summary>
/// <param name="Position">Position of the ears.</param>
/// <param name="Rotation">Rotation of the head.</param>
/// <param name="Carrier">Reference point for speeds. A camera that swings around a tank must not change the pitch of a tank beside it.</param>
internal readonly record struct ListenerPose(Vector3 Position, Quaternion Rotation, Vector3 Carrier);

/// <summary>Spatialization of a source: constant-power panning, interaural time difference, distance attenuation and air absorption.</summary>
internal readonly struct SoundSpatialization
{
    /// <summary>Gain of each ear for a sound in the centre.</summary>
    private const float Half = 0.7071f;

    /// <summary>Limit of the panning, so that a source right beside the player is still slightly audible on the other side.</summary>
    private const float Width = 0.8f;

    /// <summary>Greatest delay between the ears, in seconds.</summary>
    private const float AroundHead = 0.0007f;

    /// <summary>
    /// Distance in metres after which the air has absorbed half of a tone of 1 kHz. Absorption grows with the square of the frequency.
    /// </summary>
    private const float AirReach = 1700;

    private SoundSpatialization(float left, float right, float room, int leftDelay, int rightDelay, float brightness) =>
        (Left, Right, ReverbSend, LeftDelay, RightDelay, Brightness) = (left, right, room, leftDelay, rightDelay, brightness);

    /// <summary>Values for sounds without a position, such as those of the interface.</summary>
    public static SoundSpatialization Inside => new(Half, Half, 0, 0, 0, 1);

    public float Left { get; }
    public float Right { get; }
    public float ReverbSend { get; }
    public int LeftDelay { get; }
    public int RightDelay { get; }
    public float Brightness { get; }

    /// <summary>Whether the source is too far away to be heard.</summary>
    public bool IsSilent => Left + Right <= 0;

    /// <param name="listener">Pose of the player's ears.</param>
    /// <param name="place">Position of the source.</param>
    /// <param name="near">Distance up to which the sound is about as loud as recorded.</param>
    /// <param name="far">Distance from which it is inaudible.</param>
    public static SoundSpatialization Between(in ListenerPose listener, Vector3 place, float near, float far)
    {
        Vector3 way = place - listener.Position;
        float distance = way.Length();
        if (distance >= far)
            return default;

        // Attenuation by 1 / distance, and a little faster towards the end, so that no sound stops at a border.
        float fraction = distance / far, loudness = MathF.Min(1, near / MathF.Max(distance, 0.01f)) * (1 - fraction * fraction);

        // A source that is nearer than its own size sounds less from one side.
        float side = distance < 0.01f ? 0 : Vector3.Dot(way / distance, Vector3.Transform(Vector3.UnitX, listener.Rotation));
        side *= Width * MathF.Min(1, distance / near);
        (float right, float left) = MathF.SinCos((side + 1) * MathF.PI / 4);
        int delay = (int)MathF.Round(MathF.Abs(side) / Width * AroundHead * Mixer.Rate);
        return new SoundSpatialization(left * loudness, right * loudness, loudness * RoomShare(distance),
            side > 0 ? delay : 0, side < 0 ? delay : 0, BrightnessAfter(distance));
    }

    /// <summary>Fraction of a sound that goes to the reverb: from far away, more of it arrives by way of hills and walls.</summary>
    private static float RoomShare(float distance) => 0.1f + 0.5f * distance / (distance + 150);

    private static float BrightnessAfter(float distance)
    {
        float limit = 1000 * MathF.Sqrt(AirReach / MathF.Max(distance, 1));
        float passed = 1 - MathF.Exp(-2 * MathF.PI * limit / Mixer.Rate);
        return passed > 0.9f ? 1 : passed;
    }
}
