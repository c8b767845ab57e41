using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Lets every button of every screen click.</summary>
public static class InterfaceSounds
{
    public static SoundEventRef Click { get; } = SoundEventRef.Named("interface/click");

    /// <summary>Called once, when the interface starts.</summary>
    public static void Attach() => Button.ClickEvent.AddClassHandler<Button>(static (_, _) => PlayClick());

    /// <summary>The start screen comes before the packages with their sounds, so there may be none yet.</summary>
    private static void PlayClick()
    {
        if (!SndxManager.IsValid)
            return;

        SoundInstance click = SceneHost.Current.Service<AudioService>().Create(Click.guid);
        click.Start();
        click.Release();
    }
}
