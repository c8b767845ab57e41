namespace Vantrel.Core;

/// <summary>Subtitles for the crew's radio messages, one line at a time.</summary>
public sealed class GameMainOverlaySubtitleComponent : GameMainOverlayComponent, IUpdatable
{
    /// <summary>In real seconds from the start of the spoken line, which may be shorter: reading takes longer than hearing.</summary>
    private const float ShownSeconds = 2.2f;

    private float _hideAt;

    public override void AddListeners()
    {
        base.AddListeners();
        if (!CrewVoiceManager.IsValid)
            return;

        Listen(CrewVoiceManager.Instance.OnLineStarted, Show);
        Listen(CrewVoiceManager.Instance.OnDismissed, () => _hideAt = 0);
    }

    public void Update(float dt)
    {
        if (GameTime.RealNow < _hideAt)
            return;

        view.Subtitle.IsVisible = false;
        SetEnabled(false);
    }

    private void Show(CrewVoiceManager.QueuedVoice line)
    {
        string text = CrewSubtitles.Of(line.Type, (int)line.ParamValue);
        (view.SubtitleLabel.Text, view.Subtitle.IsVisible) = (text, text.Length > 0);
        _hideAt = GameTime.RealNow + ShownSeconds;
        SetEnabled(true);
    }
}
