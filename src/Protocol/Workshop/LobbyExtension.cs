using Vantrel.Core.AssetSystem;
using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Extension;

/// <summary>Finds the platform of a package's build, and converts the workshop's enums to their names on the web side and back.</summary>
public static class LobbyExtension
{
    private static readonly (Enum Value, string Text)[] Texts =
    [
        (Platform.PlatformWin64, "PLATFORM_WIN64"),
        (Platform.PlatformAndroid, "PLATFORM_ANDROID"),
        (Platform.PlatformIos, "PLATFORM_IOS"),
        (ClientVersion.ClientVersionAll, "CLIENT_VERSION_ALL"),
        (ClientVersion.ClientVersionCommon, "CLIENT_VERSION_COMMON"),
        (ClientVersion.ClientVersionDefinition, "CLIENT_VERSION_DEFINITION"),
        (RenderPipline.RenderPiplineAll, "RENDER_PIPLINE_ALL"),
        (RenderPipline.RenderPiplineRpn, "RENDER_PIPLINE_RPN"),
        (RenderPipline.RenderPiplineGlnx, "RENDER_PIPLINE_GLNX"),
        (EngineVersion.EngineVersionQuelt2022, "ENGINE_VERSION_QUELT_2022"),
        (EngineVersion.EngineVersionQuelt6, "ENGINE_VERSION_QUELT_6")
    ];

    /// <summary>Builds that this game can use, the best first. Linux can read everything in packages for Windows.</summary>
    public static IReadOnlyList<Platform> AssetTargets { get; } =
        [OperatingSystem.IsAndroid() ? Platform.PlatformAndroid : OperatingSystem.IsIOS() ? Platform.PlatformIos : Platform.PlatformWin64];

    /// <param name="buildTarget">The target's name in a package.</param>
    public static Platform ToWorkshop(string buildTarget) => buildTarget switch
    {
        "StandaloneWindows64" or ModPackageInfo.Universal => Platform.PlatformWin64,
        "Android" => Platform.PlatformAndroid,
        "iOS" => Platform.PlatformIos,
        _ => Platform.PlatformUnspecified
    };

    public static string ToWireString(this Platform platform) => ToWire(platform) ?? "PLATFORM_UNSPECIFIED";

    /// <summary>The value's name on the web side; null if it has none.</summary>
    public static string? ToWire<T>(T value) where T : struct, Enum => Array.Find(Texts, pair => pair.Value.Equals(value)).Text;

    /// <summary>The value with this name; unspecified (0) for any other text.</summary>
    public static T FromWire<T>(string? text) where T : struct, Enum => Array.Find(Texts, pair => pair.Value is T && pair.Text == text).Value is T value ? value : default;
}
