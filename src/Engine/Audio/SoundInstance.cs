namespace Vantrel.Engine;

/// <summary>
/// A sound that somebody holds in the hand: it can be started, changed, moved and stopped. The default one stands for none, and
/// one that has been released is gone; both take every call and do nothing.
/// </summary>
[LuaApi]
public readonly struct SoundInstance : IEquatable<SoundInstance>
{
    private readonly PlayingSound? _sound;
    private readonly int _life;

    internal SoundInstance(PlayingSound sound) => (_sound, _life) = (sound, sound.Generation);

    public bool IsValid => Sound is not null;

    /// <summary>From its start until the last of it has faded away.</summary>
    public bool IsPlaying => Sound is { IsPlaying: true };

    private PlayingSound? Sound => _sound?.Generation == _life ? _sound : null;

    /// <summary>Plays it from its beginning, again if it is playing.</summary>
    public void Start() => Sound?.Start();

    /// <param name="atOnce">Or it fades away.</param>
    public void Stop(bool atOnce) => Sound?.Stop(atOnce);

    /// <summary>Gives it back. What is playing plays to its end, a loop to the end of its round.</summary>
    public void Release() => Sound?.Release();

    public void SetPaused(bool isPaused)
    {
        if (Sound is { } sound)
            sound.IsPaused = isPaused;
    }

    /// <summary>1 is as recorded.</summary>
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

    /// <summary>Moves it along with a node, until that is gone. Null lets it stay where it is.</summary>
    public void Follow(Transform? node)
    {
        if (Sound is { } sound)
            sound.Node = node;
    }

    /// <summary>Sets what the event's curves listen to. Names that they do not know are ignored.</summary>
    public void SetParameter(string name, float value) => Sound?.SetParameter(name, value);

    public bool Equals(SoundInstance other) => _sound == other._sound && _life == other._life;
    public override bool Equals(object? obj) => obj is SoundInstance other && Equals(other);
    public override int GetHashCode() => HashCode.Combine(_sound, _life);
    public static bool operator ==(SoundInstance left, SoundInstance right) => left.Equals(right);
    public static bool operator !=(SoundInstance left, SoundInstance right) => !left.Equals(right);
}
