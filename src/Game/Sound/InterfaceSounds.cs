using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Sounds that have no place in the world: the click of every button, and the result of a battle.</summary>
public static class InterfaceSounds
{
    public static SoundEventRef Click { get; } = SoundEventRef.Named("interface/click");
    public static SoundEventRef Victory { get; } = SoundEventRef.Named("interface/victory");
    public static SoundEventRef Defeat { get; } = SoundEventRef.Named("interface/defeat");

    /// <summary>Gives all buttons the sound of a click. Called once, when the interface starts.</summary>
    public static void Attach() => Button.ClickEvent.AddClassHandler<Button>(static (_, _) => Play(Click));

    public static void Play(SoundEventRef sound)
    {
        // The consent prompt has buttons, and comes before the sound manager.
        if (!SndxManager.IsValid)
            return;

        SoundInstance playing = SceneHost.Current.Service<AudioService>().Create(sound.guid);
        playing.Start();
        playing.Release();
    }
}
