namespace Vantrel.Core;

/// <summary>The builds that have their own folder with scripts and early content.</summary>
public enum eHotFixChannel { WinEditor = 1001, MacEditor = 1002, WindowsPlayer = 2001, LinuxPlayer = 2002, IPhonePlayer = 3001, ApkZip = 4002 }

/// <summary>The folder with scripts and early content of one build.</summary>
public sealed class AssetHotFixConfig
{
    public eHotFixChannel hotFixChannel = eHotFixChannel.WinEditor;

    /// <summary>Path of the folder. It may begin with a placeholder in braces, as in "{Application.dataPath}/lua".</summary>
    public string luaEnvFolder = "";

    public eHotFixChannel GetHotFixChannel() => hotFixChannel;

    public string GetLuaEnvFolder() => luaEnvFolder
        .Replace("{Application.dataPath}", GamePaths.GameData)
        .Replace("{Application.persistentDataPath}", GamePaths.User)
        .Replace("{Application.streamingAssetsPath}", GamePaths.GameData);
}
