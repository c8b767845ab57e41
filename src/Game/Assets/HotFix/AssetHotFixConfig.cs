namespace Vantrel.Core;

/// <summary>The kinds of build that bring a folder of their own with scripts and early content.</summary>
public enum eHotFixChannel { WinEditor = 1001, MacEditor = 1002, WindowsPlayer = 2001, LinuxPlayer = 2002, IPhonePlayer = 3001, ApkZip = 4002 }

/// <summary>Where one kind of build finds its scripts and early content.</summary>
public sealed class AssetHotFixConfig
{
    public eHotFixChannel hotFixChannel = eHotFixChannel.WinEditor;

    /// <summary>May begin with a place in braces, as in "{Application.dataPath}/lua".</summary>
    public string luaEnvFolder = "";

    public eHotFixChannel GetHotFixChannel() => hotFixChannel;

    public string GetLuaEnvFolder() => luaEnvFolder
        .Replace("{Application.dataPath}", GamePaths.GameData)
        .Replace("{Application.persistentDataPath}", GamePaths.User)
        .Replace("{Application.streamingAssetsPath}", GamePaths.GameData);
}
