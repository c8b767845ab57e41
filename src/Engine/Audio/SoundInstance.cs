namespace Vantrel.Engine;

/// <summary>
/// A sound that can be started, changed, moved and stopped. After its release all calls do nothing, as with the default value, which stands
/// for no sound.
/// </summary>
[LuaApi]
public readonly struct SoundInstance : IEquatable<SoundInstance>
{
    private readonly PlayingSound? _sound;
    private readonly int _life;

    internal SoundInstance(PlayingSound sound) => (_sound, _life) = (sound, sound.Generation);

    public bool IsValid => Sound is not null;

    /// <summary>Whether the sound was started and has not ended yet.</summary>
    public bool IsPlaying => Sound is { IsPlaying: true };

    private PlayingSound? Sound => _sound?.Generation == _life ? _sound : null;

    /// <summary>Plays the sound from its beginning, even if it is already playing.</summary>
    public void Start() => Sound?.Start();

    /// <param name="atOnce">False to let the sound fade out.</param>
    public void Stop(bool atOnce) => Sound?.Stop(atOnce);

    /// <summary>Ends the control over the sound. If it is playing, it plays to its end; a loop ends after its present round.</summary>
    public void Release() => Sound?.Release();

    public void SetPaused(bool isPaused)
    {
        if (Sound is { } sound)
            sound.IsPaused = isPaused;
    }

    /// <summary>1 is the sound's usual volume.</summary>
    public void SetVolume(float volume)
    {
        if (Sound is { } sound)
            sound.Volume = volume;
    }

    public void SetPosition(Vector3 position)
    {
        if (Sound is { } sound)
            sound.Position = position;
    }

    /// <summary>Moves the sound along with a node, until the node is removed. Null leaves the sound where it is.</summary>
    public void Follow(Transform? node)
    {
        if (Sound is { } sound)
            sound.Node = node;
    }

    /// <summary>
    /// Sets a parameter on which the sound depends, such as the speed of an engine. Names that the sound does not use are ignored.
    /// </summary>
    public void SetParameter(string name, float value) => Sound?.SetParameter(name, value);

    public bool Equals(SoundInstance other) => _sound == other._sound && _life == other._life;
    public override bool Equals(object? obj) => obj is SoundInstance other && Equals(other);
    public override int GetHashCode() => HashCode.Combine(_sound, _life);
    public static bool operator ==(SoundInstance left, SoundInstance right) => left.Equals(right);
    public static bool operator !=(SoundInstance left, SoundInstance right) => !left.Equals(right);
}
