/*
 * Lists the replay files as rows with a play and a delete button. RefreshView discards the rows
 * and makes new ones from the files, both when the texts are bound and after each
 * DeleteReplayFileEvent, so nothing has to be kept in step by hand. A confirmed deletion
 * dispatches that event, and playing starts a playback game mode and closes the panel. OnActivate
 * has to come before BindL10n, because MakeRow clones the template it stores.
 */
using System.Globalization;
using Avalonia.Controls;
using Vantrel.Core.Replay;

namespace Vantrel.Core;

/// <summary>A row for each replay, to play or delete it.</summary>
public sealed class ReplayListXmlComponent : ReplayXmlComponent
{
    private TemplateSlot _itemTemplate = null!;

    public override void OnActivate()
    {
        _itemTemplate = ctrl.GetTemplate("tpl-replay-item")!;
        view.CloseButton.Click += static (_, _) => Close();
    }

    public override void BindL10n()
    {
        view.TitleLabel.Text = LocalizationManager.Get("Replay");
        RefreshView();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<DeleteReplayFileEvent>(OnDeleted);
    }

    /// <summary>Formats a duration as minutes and seconds, even if it exceeds an hour.</summary>
    public static string DurationText(uint durationMs) => $"{durationMs / 60000:00}:{durationMs / 1000 % 60:00}";

    /// <summary>Formats a date in the local time zone; empty if unknown.</summary>
    public static string DateText(long utcMs) => utcMs is < 1 or > 253402300799999 ? "" :
        DateTimeOffset.FromUnixTimeMilliseconds(utcMs).ToLocalTime().ToString("yyyy-MM-dd HH:mm", CultureInfo.InvariantCulture);

    private static void Close() => UDocUIManager.Instance.RemoveUI(UDocUIEnum.REPLAY_PANEL);

    private void OnDeleted(DeleteReplayFileEvent change)
    {
        RefreshView();
        UDocUIManager.ShowsNew(view.ReplayContainer);
    }

    private void RefreshView()
    {
        view.ReplayContainer.Children.Clear();
        view.ReplayContainer.Children.AddRange(ReplayRecordManager.GetReplayFiles().Select(MakeRow));
        view.EmptyNotice.IsVisible = view.ReplayContainer.Children.Count == 0;
        // Unreadable files have rows too, so they can also be deleted this way.
        view.DeleteAllButton.IsEnabled = !view.EmptyNotice.IsVisible;
    }

    private Control MakeRow(FileInfo file)
    {
        Control row = _itemTemplate.Clone();
        row.Classes.Add("rp-replay-item");
        // A file whose metadata cannot be read still gets a row, with its file name, no details
        // and a disabled play button. It can still be deleted.
        bool isReadable = ReplayRecordManager.TryReadMetadata(file, out ReplayMetadata replay);
        row.Classes.Set("rp-replay-item--unavailable", !isReadable);
        row.Part<Control>("replay-meta").IsVisible = isReadable;
        string name = Path.GetFileNameWithoutExtension(file.Name);
        if (isReadable)
        {
            // Empty if the time is out of range; the title below relies on this.
            string date = DateText(replay.RecordUtcMs);
            MapData? map = MapDataManager.Instance.GetMapData(replay.MapName);
            // A map that is not found is shown by the name stored in the replay.
            row.Part<TextBlock>("replay-map").Text = map?.GetDisplayName() ?? replay.MapName;
            // For example, 3725000 ms gives 62:05.
            row.Part<TextBlock>("replay-duration").Text = DurationText(replay.DurationMs);
            row.Part<TextBlock>("replay-date").Text = date;

            // An automatic title contains the map's name in the language at the time of recording: translate it.
            if (ReplayRecordManager.IsNamedByGame(file, replay.Title))
                name = map is not null && date.Length > 0 ? ReplayRecordManager.TitleOf(map, DateTimeOffset.FromUnixTimeMilliseconds(replay.RecordUtcMs)) : replay.Title;
        }

        row.Part<TextBlock>("replay-name").Text = name;
        Button play = row.Part<Button>("play-btn"), delete = row.Part<Button>("delete-btn");
        (play.Content, play.IsEnabled) = (LocalizationManager.Get("PlayReplay"), isReadable);
        delete.Content = LocalizationManager.Get("Delete");
        play.Click += (_, _) => Play(file);
        delete.Click += (_, _) => GameDialog.Ask(LocalizationManager.Format("ConfirmDeleteSave", name), () =>
        {
            // The event follows a successful deletion alone; after a failure the list stays as it
            // is.
            if (ReplayRecordManager.TryDeleteReplay(file))
                VtrEventManager.FastDispatchEvent<DeleteReplayFileEvent>();
        }, AliveToken);
        return row;
    }

    private static void Play(FileInfo file)
    {
        GameModeManager.Instance.StartGameMode(new ReplayPlaybackGameMode(file.FullName));
        Close();
    }
}
