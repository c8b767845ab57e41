using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Lobby;

namespace Vantrel.Core.Delegate;

/// <summary>The categories in the browser of shared designs.</summary>
public enum UgcCategory { Any = 0, Vehicle = 1, Map = 2 }

public enum ELoginResult { Success = 0, NetworkError = 1, AuthError = 2, Banned = 3, LockedOut = 4 }

public sealed class NetworkLogInResponse
{
    public bool IsLogIn;
    public ELoginResult LoginResult;
    public string NickName = "";
}

/// <summary>A package of the workshop that the garage advertises.</summary>
public sealed class FeaturedModPackageInfo
{
    public string Guid = "";
    public string DisplayName = "";
    public string Author = "";
    public string? CoverUrl;
    public float RecommendationRate;
    public int TotalReviews;
}

public delegate Task<NetworkLogInResponse> AsyncNetworkLogInDelegate();
public delegate void WorkshopUnsubscribeDelegate(string folderName);
public delegate void SubscribeModPackageDelegate(string guid);
public delegate bool CheckAllForceFilesInstalledDelegate();
public delegate Task<List<FeaturedModPackageInfo>> QueryFeaturedModPackagesDelegate(int limit);

/// <summary>Converts a vehicle design to its network form.</summary>
public delegate RoomUserDefined ExportUserDefinedDelegate(DIYUserDefined userDefined);

/// <summary>Converts a vehicle design from its network form. Throws <see cref="BadDataException"/> if it cannot be converted.</summary>
public delegate DIYUserDefined ImportUserDefinedDelegate(RoomUserDefined userDefined);

/// <summary>Masks the banned words of a text, and tells whether there were any.</summary>
public delegate string FilterCensorWordDelegate(string text, out bool isCensorWords);

/// <summary>
/// Slots through which the offline game calls the online layer, since it must not reference it. The online layer fills them at the start; a
/// feature whose slot is empty is skipped.
/// </summary>
public static class NetworkDelegateUtil
{
    /// <summary>Returns the id of the player's battle room; -1 if he is in none.</summary>
    public static Func<int>? GetCurrentRoomIdDelegate { get; set; }

    /// <summary>Returns the number of players in the lobby; -1 while the lobby is not connected.</summary>
    public static Func<int>? GetLobbyPlayerCountDelegate { get; set; }
    public static Action<uint>? JoinRoomDelegate { get; set; }

    /// <summary>Sends the other players the shot that destroyed an aircraft.</summary>
    public static Action<InternalModuleDamageInfo>? HostFlightDeathReplayDelegate { get; set; }
    public static AsyncNetworkLogInDelegate? NetworkNetworkLogInDelegate { get; set; }

    /// <summary>Leaves the lobby before a new login.</summary>
    public static Func<Task>? ResetLobbySessionDelegate { get; set; }
    public static WorkshopUnsubscribeDelegate? WorkshopUnsubscribeDelegate { get; set; }
    public static SubscribeModPackageDelegate? SubscribeModPackageDelegate { get; set; }

    /// <summary>Whether the workshop has delivered every package that all players must have.</summary>
    public static CheckAllForceFilesInstalledDelegate? CheckAllForceFilesInstalledDelegate { get; set; }
    public static QueryFeaturedModPackagesDelegate? QueryFeaturedModPackagesDelegate { get; set; }
    public static Func<Task>? WorkshopInitializeDelegate { get; set; }

    /// <summary>Opens the workshop on the page of the package with this GUID. The workshop must have received its details before.</summary>
    public static Action<string>? ShowModPackageDelegate { get; set; }

    /// <summary>This slot and the next three always have a value, since the offline game can convert designs itself.</summary>
    public static ExportUserDefinedDelegate ExportUserDefinedDelegate { get; set; } = static design => design.ToLobby("");
    public static ImportUserDefinedDelegate ImportUserDefinedDelegate { get; set; } = LobbyExtension.ToQuelt;
    public static Func<DIYMapUserDefined, RoomMapUserDefined> ExportMapUserDefinedDelegate { get; set; } = static design => design.ToLobby();
    public static Func<RoomMapUserDefined, DIYMapUserDefined> ImportMapUserDefinedDelegate { get; set; } = LobbyExtension.ToQuelt;
    public static FilterCensorWordDelegate? FilterCensorWordDelegate { get; set; }

    /// <summary>Asks the player, then shares the vehicle.</summary>
    public static Action<DIYUserDefined>? UploadUserVehicleDelegate { get; set; }

    /// <summary>Asks the player, then shares the map.</summary>
    public static Action<DIYMapUserDefined>? UploadMapUserDefineDelegate { get; set; }

    /// <summary>Opens the browser of shared designs.</summary>
    public static Action<UgcCategory>? OpenUgcDelegate { get; set; }

    /// <summary>Downloads a design from the browser of shared designs by its code, and saves it among the player's own.</summary>
    public static Action<string>? ImportUgcDelegate { get; set; }
}
