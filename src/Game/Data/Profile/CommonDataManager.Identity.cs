using System.Globalization;

namespace Vantrel.Core;

// The player's name and appearance.
public sealed partial class CommonDataManager
{
    private const int GuestLetters = 4;

    /// <summary>The name of the account. It is not stored.</summary>
    public string CloudNickName { get; private set; } = "";

    [AsksPlayer("NickName")]
    public void SetCloudNickName(string name) => CloudNickName = name;

    /// <summary>The account's name, or a guest's name with a code that stays the same on this machine.</summary>
    public string GetNickName() => string.IsNullOrWhiteSpace(CloudNickName)
        ? $"{LocalizationManager.Get("Guest")} #{DeviceIdentity.Digest[..GuestLetters]}"
        : CloudNickName;

    /// <summary>When the profile was last synchronised with the account; a time long ago if it never was.</summary>
    public DateTime GetSaveSyncTime() =>
        DateTime.TryParse(_file.Record.lastSaveSyncTime, CultureInfo.InvariantCulture, out DateTime time) ? time : DateTime.MinValue;

    [AsksPlayer("Progress")]
    public void SetSaveSyncTime(DateTime time)
    {
        _file.Record.lastSaveSyncTime = time.ToString(CultureInfo.InvariantCulture);
        SaveStorage();
    }
}
