/*
 * Turns the textures a vehicle currently shows into PNG files plus a description, which together
 * form a skin. ExportTexture takes one texture per slot through PictureOf, checks the names,
 * encodes with EncodeAsync, writes the folder and hands it to RegisterSkin, so the skin is known
 * at once. Bad names and file errors end in Refuse, before anything is registered.
 */
using System.Text;

namespace Vantrel.Core;

// Exports a vehicle's textures, for the player to edit.
public sealed partial class VehicleCustomTextureManager
{
    /// <summary>
    /// FreeReplacedTexturesAsync also reads this property to find textures still in use, so
    /// changing it alters what is disposed there.
    /// </summary>
    private static readonly ShaderProperty BaseMap = ShaderProperty.Id("_BaseMap");

    /// <summary>Creates a skin from the vehicle's current textures, and shows the player its folder or the reason for a failure.</summary>
    /// <returns>The folder of the skin; empty after a failure.</returns>
    public async Task<string> ExportTexture(VehicleInfo vehicle, string skinName, IReadOnlyList<TextureRef> slots)
    {
        string vehicleName = vehicle.GetVehicleName();
        (int Index, string Name, Texture Picture)[] files =
        [
            .. slots.Select(static (slot, index) => (Index: index, Name: slot.textureName, Picture: PictureOf(slot)!))
                .Where(static file => file.Picture is not null).DistinctBy(static file => file.Picture)
        ];

        // The names come from the player or from a package. None of them may lead out of the folder.
        if (files.Select(static file => file.Name).Prepend(Path.GetFileName(GetVehicleExportFolder(vehicleName))).Prepend(skinName).FirstOrDefault(static name => !IOHelper.IsPlainFileName(name)) is { } odd)
        {
            // The skin name is tested first, then the vehicle's folder, then the textures, so odd
            // is the first that fails.
            GameLog.Error(LogModule.System, odd.Length == 0 ? "ExportTexture aborted: skinName is empty" : $"ExportTexture aborted: '{odd}' is no name of a single file or folder");
            return Refuse(LocalizationManager.Format("SkinNameRefused", odd));
        }

        string folder = GetSkinFolder(vehicleName, skinName);
        // The index is the position in slots, counted before filtering: if slots 0 and 1 share a
        // texture, the entries have indices 0 and 2.
        var schema = new SkinSchema
        {
            skinGuid = Guid.NewGuid().ToString(),
            skinName = skinName,
            vehicleName = vehicleName,
            vehicleGuid = vehicle.GetLoadGUID(),
            exportedTime = DateTimeOffset.UtcNow.ToUnixTimeSeconds(),
            exportedGameVersion = GameDataManager.LocalDisplayVersion,
            textures = [.. files.Select(static file => new SkinTextureEntry { index = file.Index, textureName = file.Name })]
        };

        try
        {
            // Everything is encoded in memory first, so a texture that fails leaves no
            // half-written folder. The description comes last because SkinSchemaFilesLoader finds
            // skins by it: a new folder whose writing stops early is not taken for a skin.
            var contents = new List<(string Name, byte[] Bytes)>();
            foreach ((_, string name, Texture picture) in files)
                contents.Add((name, await EncodeAsync(picture) ?? throw new IOException($"{name} cannot be read back from the graphics card.")));
            contents.Add((SkinSchema.FileName, Encoding.UTF8.GetBytes(RecordJson.Write(schema, indented: true))));

            Directory.CreateDirectory(folder);
            foreach ((string name, byte[] bytes) in contents)
                SafeFile.Overwrite(Path.Combine(folder, name), bytes);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.System, $"ExportTexture failed: {e.Message}");
            return Refuse(LocalizationManager.Format("SkinExportFailed", e.Message));
        }

        // Exporting again under the same name replaces the entry and drops its cached textures, so
        // the new files are read.
        RegisterSkin(schema, folder);
        GameDialog.ShowConfirm(LocalizationManager.Format("SkinExportedAt", folder + Path.DirectorySeparatorChar), isConfirmed =>
        {
            if (isConfirmed && !GameDataManager.isMobile)
                SceneHost.Current.Service<DisplayService>().Display.OpenFolder(new DirectoryInfo(folder));
        }, hasCancel: false);
        return folder;
    }

    /// <summary>
    /// Only the first place of a slot is read. Without a place, a live renderer, a valid material
    /// index or a base map the result is null, and the slot is not exported.
    /// </summary>
    private static Texture? PictureOf(TextureRef slot) =>
        slot.refs is [{ meshRenderer: { IsGone: false } renderer } first, ..] ? renderer.Materials.ElementAtOrDefault(first.materialId)?.GetTexture(BaseMap) : null;

    /// <summary>Encodes a texture as PNG. Compressed textures are first decompressed by the GPU.</summary>
    private static async Task<byte[]?> EncodeAsync(Texture picture)
    {
        if (ImageFile.ToPng(picture) is { } png)
            return png;

        using Texture? plain = await TextureUtil.GetTexture2DFromRT(picture);
        // Awaiting here keeps the temporary copy alive until encoding ends; returning the task
        // directly would dispose of it too early.
        return plain is null ? null : await Work.Run(() => ImageFile.ToPng(plain), "writing a skin");
    }

    private static string Refuse(string reason)
    {
        GameDialog.Tell(reason);
        return "";
    }
}
