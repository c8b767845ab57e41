namespace Vantrel.Core;

/// <summary>Sounds, by the GUIDs of their events or by their names, as in "weapons/gun-large": `content/sounds` has them.</summary>
[LuaApi]
public static class SoundAPI
{
    /// <summary>Plays a sound once. It needs no release.</summary>
    /// <param name="guid">GUID or name of the sound's event.</param>
    /// <param name="x">Position of the sound.</param>
    /// <param name="y">Position of the sound.</param>
    /// <param name="z">Position of the sound.</param>
    public static void PlayOneShot(string guid, float x, float y, float z) => SndxManager.Instance.AsyncPlayOneShot(Parse(guid), new Vector3(x, y, z));

    /// <summary>Plays a sound, and gives it to the callback just before it starts. Call ReleaseEvent when you no longer need it.</summary>
    /// <param name="guid">GUID or name of the sound's event.</param>
    /// <param name="x">Position of the sound.</param>
    /// <param name="y">Position of the sound.</param>
    /// <param name="z">Position of the sound.</param>
    /// <param name="callback">Gets the sound.</param>
    public static void PostEvent(string guid, float x, float y, float z, Action<SoundInstance>? callback)
    {
        LuaOwner? owner = LuaOwner.Current;
        SndxManager.Instance.PostEvent(Parse(guid), new Vector3(x, y, z), instance =>
        {
            // Stop the sound with its script: a loop would play on.
            owner?.Track(instance, () => SndxManager.Instance.StopReleaseEvent(instance, isImmediate: false));
            callback?.Invoke(instance);
        }, CancellationToken.None);
    }

    /// <summary>Lets a sound fade out, and releases it.</summary>
    public static void ReleaseEvent(SoundInstance instance)
    {
        SndxManager.Instance.StopReleaseEvent(instance, isImmediate: false);
        LuaOwner.RemoveCleanup(instance);
    }

    /// <summary>Silences everything, or lets it be heard again.</summary>
    public static void Mute(bool isMute) => SndxManager.Instance.Mute(isMute);

    private static SoundEventRef Parse(string guid) =>
        Guid.TryParse(guid, out Guid parsed) ? new SoundEventRef(parsed.ToString())
        : guid.Contains('/') && !guid.StartsWith('.') ? Find(guid)
        : throw new ArgumentException($"'{guid}' is neither GUID nor name of a sound event.");

    private static SoundEventRef Find(string name)
    {
        var sound = SoundEventRef.Named(name);
        // Only report it, since the sound bank may still be loaded later.
        if (LuaOwner.Current is { } script && !SoundBankManager.Instance.TryGetSoundBankConfig(sound, out _))
            LuaBridgeManager.Report(script, $"No sound is called '{name}'.");
        return sound;
    }
}
