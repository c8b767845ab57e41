namespace Vantrel.Core;

/// <summary>A folder of textures that replace those of a vehicle.</summary>
/// <param name="folderPath">The full path, without a separator at its end.</param>
/// <param name="IsLocalExport">Whether the skin is in the folder of exported skins.</param>
/// <param name="CenterMetadata">Origin of the skin, if it is known.</param>
public sealed record RegisteredSkin(
    string skinGuid, string skinName, string vehicleName, string vehicleGuid, string folderPath, int schemaVersion, IReadOnlyList<string> textureNames, bool IsLocalExport,
    SkinCenterInstalledMetadata? CenterMetadata);

/// <summary>Manages the skins of each vehicle and the player's choice, and caches their textures while a map is loaded.</summary>
public sealed partial class VehicleCustomTextureManager : IManager<VehicleCustomTextureManager>
{
    private readonly Dictionary<string, List<RegisteredSkin>> _registeredSkins = [];

    /// <summary>Textures by the path of their file. Simultaneous requests for a file share one load.</summary>
    private readonly Dictionary<string, Task<Texture?>> _textureCache = [];

    /// <summary>All loaded textures, even if their files have changed since then: a vehicle may still use them.</summary>
    private readonly List<Texture> _loadedTextures = [];

    public static string textureFolderName => Path.Combine(ResourceConsts.GetModDir().FullName, ResourceConsts.EXPORT_TEXTURES_DIR);

    private static List<CommonData.LocalCustomTexture> Choices => CommonDataManager.Instance.GetLocalCustomTextures();

    /// <summary>Folder of a vehicle's exported skins. Invalid characters are replaced, since players can give their vehicles any name.</summary>
    public static string GetVehicleExportFolder(string vehicleName) => Path.Combine(textureFolderName, IOHelper.ReplaceInvalidFileNameChars(vehicleName));

    public static string GetSkinFolder(string vehicleName, string skinName) =>
        NormalizeFolderPath(Path.Combine(GetVehicleExportFolder(vehicleName), IOHelper.ReplaceInvalidFileNameChars(skinName)));

    public static string NormalizeFolderPath(string? path) => string.IsNullOrEmpty(path) ? "" : Path.GetFullPath(path).TrimEnd('/', '\\');

    /// <summary>Whether a path lies below another one, or equals it.</summary>
    public static bool IsPathInside(string path, string parent) => (NormalizeFolderPath(path) + Path.DirectorySeparatorChar)
        .StartsWith(NormalizeFolderPath(parent) + Path.DirectorySeparatorChar, StringComparison.OrdinalIgnoreCase);

    /// <summary>Stores the choice in the profile, without saving the profile.</summary>
    public static void SelectLocalCustomTexture(string vehicleName, string folderPath)
    {
        if (vehicleName.Length == 0 || folderPath.Length == 0)
            return;

        ClearLocalCustomTexture(vehicleName);
        Choices.Add(new CommonData.LocalCustomTexture { vehicleName = vehicleName, folderName = NormalizeFolderPath(folderPath) });
    }

    /// <summary>Folder of the skin that the player has chosen; empty if the vehicle has its own paint.</summary>
    public static string GetSelectedLocalCustomTexture(string vehicleName) => NormalizeFolderPath(Choices.Find(choice => choice.vehicleName == vehicleName)?.folderName);

    public static void ClearLocalCustomTexture(string vehicleName) => Choices.RemoveAll(choice => choice.vehicleName == vehicleName);

    /// <summary>Adds a skin. If the folder is known, its description is replaced and its textures are loaded again when needed.</summary>
    public void RegisterSkin(SkinSchema? schema, string folderPath)
    {
        if (schema is not { vehicleName.Length: > 0, skinName.Length: > 0 } || folderPath.Length == 0)
            return;

        string folder = NormalizeFolderPath(folderPath);
        var skin = new RegisteredSkin(
            schema.skinGuid, schema.skinName, schema.vehicleName, schema.vehicleGuid, folder, schema.schemaVersion,
            [.. (schema.textures ?? []).OfType<SkinTextureEntry>().Select(static entry => entry.textureName)], IsPathInside(folder, textureFolderName),
            SkinCenterInstalledMetadata.Read(folder));
        if (!_registeredSkins.TryGetValue(schema.vehicleName, out List<RegisteredSkin>? skins))
            _registeredSkins.Add(schema.vehicleName, skins = []);

        InvalidateTextureCache(folder);
        int known = skins.FindIndex(other => other.folderPath == folder);
        if (known >= 0)
        {
            skins[known] = skin;
            return;
        }

        skins.Add(skin);
        GameLog.Info(LogModule.Resource, $"Registered skin '{skin.skinName}' for vehicle '{skin.vehicleName}' at {folder}");
    }

    public void RegisterSkin(string vehicleName, string skinName, string folderPath) => RegisterSkin(new SkinSchema { vehicleName = vehicleName, skinName = skinName }, folderPath);

    /// <summary>Removes skins whose folders no longer exist.</summary>
    public void ForgetDeletedSkins()
    {
        foreach (List<RegisteredSkin> skins in _registeredSkins.Values)
            skins.RemoveAll(static skin => !Directory.Exists(skin.folderPath));
    }

    public IReadOnlyList<RegisteredSkin> GetRegisteredSkins(string vehicleName) => _registeredSkins.GetValueOrDefault(vehicleName) ?? [];

    /// <summary>The folder of a vehicle's skin; empty if none is found.</summary>
    /// <param name="name">Name of the skin's folder. Many shared skins have the same name.</param>
    /// <param name="guid">Empty if unknown: the skin is then identified by name only.</param>
    public string FindSkinFolder(string vehicleName, string name, string guid)
    {
        if (name.Length == 0)
            return "";

        string own = GetSkinFolder(vehicleName, name);
        return GetRegisteredSkins(vehicleName).Where(skin => guid.Length > 0 ? skin.skinGuid == guid : Path.GetFileName(skin.folderPath) == name)
            .Select(static skin => skin.folderPath).Append(Path.GetFileName(own) == name ? own : "").FirstOrDefault(Directory.Exists) ?? "";
    }

    /// <summary>The GUID of the skin in a folder; empty if there is none.</summary>
    public string GetSkinGuid(string folder) => folder.Length == 0 ? "" : GetAllRegisteredSkins().Find(skin => skin.folderPath == folder)?.skinGuid ?? "";

    public List<RegisteredSkin> GetAllRegisteredSkins() => [.. _registeredSkins.Values.SelectMany(static skins => skins)];

    public bool HasRegisteredSkin(string skinGuid) => skinGuid.Length > 0 && GetAllRegisteredSkins().Exists(skin => skin.skinGuid == skinGuid);

    /// <summary>Returns the texture of a file. Null if the file does not exist or cannot be loaded; the latter is logged.</summary>
    public async Task<Texture?> GetOrLoadTextureAsync(string fullPath)
    {
        if (_textureCache.TryGetValue(fullPath, out Task<Texture?>? known))
            return await known;

        // A failed load is not kept in the cache, so that the next request tries again.
        Texture? texture = File.Exists(fullPath) ? await (_textureCache[fullPath] = LoadAsync(fullPath)) : null;
        if (texture is null)
            _textureCache.Remove(fullPath);
        return texture;
    }

    /// <summary>Textures in this folder are loaded again at the next request.</summary>
    public void InvalidateTextureCache(string folderPath)
    {
        foreach (string path in _textureCache.Keys.Where(path => IsPathInside(path, folderPath)))
            _textureCache.Remove(path);
    }

    /// <summary>Disposes of textures that are no longer in the cache, except those that the vehicle still uses.</summary>
    /// <param name="vehicle">The only vehicle with a skin.</param>
    public async Task FreeReplacedTexturesAsync(BaseInitSystem vehicle)
    {
        Texture[] loaded = [.. _loadedTextures];
        HashSet<Texture?> needed = [.. await Task.WhenAll(_textureCache.Values)];
        if (!vehicle.Exists())
            return;

        needed.UnionWith(vehicle.Object.Collect<MeshRenderer>(inactive: true).SelectMany(static renderer => renderer.Materials).Select(static material => material?.GetTexture(BaseMap)));
        foreach (Texture replaced in loaded.Where(texture => !needed.Contains(texture)))
        {
            replaced.Dispose();
            _loadedTextures.Remove(replaced);
        }
    }

    /// <summary>Disposes of all textures. Called on map unload, when no vehicle uses them any more.</summary>
    public void Clear()
    {
        _loadedTextures.ForEach(static texture => texture.Dispose());
        _loadedTextures.Clear();
        _textureCache.Clear();
    }

    private async Task<Texture?> LoadAsync(string fullPath)
    {
        Texture? texture = await TextureUtil.LoadFileAsync(new FileInfo(fullPath));
        if (texture is not null)
            _loadedTextures.Add(texture);
        return texture;
    }
}
