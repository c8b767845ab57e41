using System.Globalization;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>Functions that the tabs of the social panel share.</summary>
public static class SocialUIUtil
{
    /// <summary>Formats the time of a message, with the date unless it is from today. Empty if invalid.</summary>
    public static string FormatChatTime(string? isoUtc)
    {
        if (!DateTime.TryParse(isoUtc, CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal, out DateTime time))
            return "";

        DateTime local = time.ToLocalTime();
        return local.ToString(local.Date == DateTime.UtcNow.ToLocalTime().Date ? "HH:mm" : "MM-dd HH:mm", CultureInfo.InvariantCulture);
    }

    /// <summary>Masks banned words in players' names and messages.</summary>
    public static string Censor(string? text) => NetworkDelegateUtil.FilterCensorWordDelegate?.Invoke(text ?? "", out _) ?? text ?? "";

    /// <summary>Shows whether a player is online, and where.</summary>
    /// <param name="entries">Players that are online.</param>
    public static void BindOnlineStatus(Control dot, TextBlock sourceLabel, string userId, IReadOnlyDictionary<string, OnlineStatusEntry> entries)
    {
        OnlineStatusEntry? entry = entries.GetValueOrDefault(userId);
        dot.Classes.Set("sp-online", entry is not null);
        sourceLabel.IsVisible = entry is not null;
        sourceLabel.Text = entry is { source.Length: > 0 } ? LocalizationManager.Get(entry.source) : "";
    }

    /// <summary>Shows the button for joining a player's room, if he is in one. Stores the room's ID in the button's tag.</summary>
    public static void BindJoinRoom(Button joinButton, string userId, IReadOnlyDictionary<string, OnlineStatusEntry> entries)
    {
        int room = entries.GetValueOrDefault(userId)?.roomId ?? -1;
        joinButton.IsVisible = room >= 0;
        joinButton.Tag = (uint)Math.Max(room, 0);
    }

    /// <summary>Connects a button for <see cref="BindJoinRoom"/>. Call this once per button.</summary>
    public static void PrepareJoinRoom(Button joinButton) => joinButton.Click += static (button, _) => TryJoinRoom((uint)((Button)button!).Tag!);

    public static void TryJoinRoom(uint roomUid)
    {
        if (GameModeManager.HasActiveGameMode)
            GameDialog.ShowToast(LocalizationManager.Get("ExitCurrentModeToJoinNewMatch"));
        else
            NetworkDelegateUtil.JoinRoomDelegate?.Invoke(roomUid);
    }

    /// <summary>
    /// Updates the dictionary with the players that are online. If the request fails, the dictionary stays unchanged, as a failure does not
    /// mean that players went offline.
    /// </summary>
    public static async Task QueryOnlineEntries(IEnumerable<string> userIds, Dictionary<string, OnlineStatusEntry> entries)
    {
        List<string> asked = [.. userIds];
        if (asked.Count == 0 || await AccountManager.Instance.QueryOnlineStatus(asked) is not { } answer)
            return;

        entries.Clear();
        foreach (OnlineStatusEntry entry in answer.results.Where(static entry => entry.online))
            entries[entry.userId] = entry;
    }

    /// <summary>Makes the Enter key send the text of a field.</summary>
    public static void SendOnEnter(TextField field, Action send) => field.AddHandler(InputElement.KeyDownEvent, (_, e) =>
    {
        if (e.Key != Avalonia.Input.Key.Enter)
            return;

        e.Handled = true;
        send();

        // Enter removes the field's focus: restore it for the next text.
        field.After(50, () => field.Focus());
    }, RoutingStrategies.Tunnel);

    /// <summary>Shows a text in place of a list, such as loading, empty or failed. Null hides it.</summary>
    public static void ShowHint(TextBlock label, string? key)
    {
        label.IsVisible = key is not null;
        label.Text = key is null ? "" : LocalizationManager.Get(key);
    }
}
