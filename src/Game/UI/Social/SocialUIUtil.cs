using System.Globalization;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>What the tabs show alike.</summary>
public static class SocialUIUtil
{
    /// <summary>When a line was written: the hour today, the day as well before. Empty if nobody can tell.</summary>
    public static string FormatChatTime(string? isoUtc)
    {
        if (!DateTime.TryParse(isoUtc, CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal, out DateTime time))
            return "";

        DateTime local = time.ToLocalTime();
        return local.ToString(local.Date == DateTime.UtcNow.ToLocalTime().Date ? "HH:mm" : "MM-dd HH:mm", CultureInfo.InvariantCulture);
    }

    /// <summary>Names and texts of others, without banned words.</summary>
    public static string Censor(string? text) => NetworkDelegateUtil.FilterCensorWordDelegate?.Invoke(text ?? "", out _) ?? text ?? "";

    /// <summary>Shows whether somebody is online, and where.</summary>
    /// <param name="entries">Those who are online.</param>
    public static void BindOnlineStatus(Control dot, TextBlock sourceLabel, string userId, IReadOnlyDictionary<string, OnlineStatusEntry> entries)
    {
        OnlineStatusEntry? entry = entries.GetValueOrDefault(userId);
        dot.Classes.Set("sp-online", entry is not null);
        sourceLabel.IsVisible = entry is not null;
        sourceLabel.Text = entry is { source.Length: > 0 } ? LocalizationManager.Get(entry.source) : "";
    }

    /// <summary>Offers the way into somebody's room, if he is in one. A click then finds the room in the button.</summary>
    public static void BindJoinRoom(Button joinButton, string userId, IReadOnlyDictionary<string, OnlineStatusEntry> entries)
    {
        int room = entries.GetValueOrDefault(userId)?.roomId ?? -1;
        joinButton.IsVisible = room >= 0;
        joinButton.Tag = (uint)Math.Max(room, 0);
    }

    /// <summary>For the buttons that <see cref="BindJoinRoom"/> fills, once for each.</summary>
    public static void PrepareJoinRoom(Button joinButton) => joinButton.Click += static (button, _) => TryJoinRoom((uint)((Button)button!).Tag!);

    public static void TryJoinRoom(uint roomUid)
    {
        if (GameModeManager.HasActiveGameMode)
            GameDialog.ShowToast(LocalizationManager.Get("ExitCurrentModeToJoinNewMatch"));
        else
            NetworkDelegateUtil.JoinRoomDelegate?.Invoke(roomUid);
    }

    /// <summary>Fills the dictionary with those of them who are online. Without an answer it stays as it is: nobody has gone because of that.</summary>
    public static async Task QueryOnlineEntries(IEnumerable<string> userIds, Dictionary<string, OnlineStatusEntry> entries)
    {
        List<string> asked = [.. userIds];
        if (asked.Count == 0 || await AccountManager.Instance.QueryOnlineStatus(asked) is not { } answer)
            return;

        entries.Clear();
        foreach (OnlineStatusEntry entry in answer.results.Where(static entry => entry.online))
            entries[entry.userId] = entry;
    }

    /// <summary>Enter in a field of a chat is as good as its button.</summary>
    public static void SendOnEnter(TextField field, Action send) => field.AddHandler(InputElement.KeyDownEvent, (_, e) =>
    {
        if (e.Key != Avalonia.Input.Key.Enter)
            return;

        e.Handled = true;
        send();

        // The key has ended the typing, but a chat goes on.
        field.After(50, () => field.Focus());
    }, RoutingStrategies.Tunnel);

    /// <summary>What stands in place of a list: that it loads, has nothing or has failed. Null for nothing.</summary>
    public static void ShowHint(TextBlock label, string? key)
    {
        label.IsVisible = key is not null;
        label.Text = key is null ? "" : LocalizationManager.Get(key);
    }
}
