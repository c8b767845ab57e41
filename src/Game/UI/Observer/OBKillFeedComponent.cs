/*
 * Turns information events titled as kills into lines that age in Update and vanish when their
 * time is up. The entry list and the container's children hold the same lines, so removal goes
 * through Drop, which updates both.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Kill feed. Only servers report kills, so the list is empty offline.</summary>
public sealed class OBKillFeedComponent : OBUIComponent, IUpdatable
{
    /// <summary>In seconds. A line fades out during the last second.</summary>
    private const float EntryLifetime = 8;
    private const int MaxEntries = 6;

    private readonly List<(Control Root, float Timer)> _entries = [];

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<GameModeInformationEvent>(OnInformation);
    }

    public void Update(float dt)
    {
        // Runs backwards, so that dropping a line does not shift those still to be visited.
        for (int i = _entries.Count - 1; i >= 0; i--)
        {
            (Control root, float timer) = _entries[i];
            _entries[i] = (root, timer -= dt);
            if (timer <= 0)
                Drop(i);
            else if (timer < 1)
                root.Opacity = timer;
        }
    }

    private void OnInformation(GameModeInformationEvent message)
    {
        // The title is compared as text in the current language, not as a key.
        if (message.Title != LocalizationManager.Get("KillInfo") || message.Information.Length == 0)
            return;

        Control line = RootUI.GetTemplate("tpl-killfeed-entry")!.Clone();
        line.Part<TextBlock>("killfeed-text").Text = message.Information;
        view.KillFeedContainer.Children.Add(line);
        _entries.Add((line, EntryLifetime));
        // New lines are appended, so index 0 is the oldest.
        if (_entries.Count > MaxEntries)
            Drop(0);
    }

    private void Drop(int index)
    {
        view.KillFeedContainer.Children.Remove(_entries[index].Root);
        _entries.RemoveAt(index);
    }
}
