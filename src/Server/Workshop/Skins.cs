using System.IO.Compression;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;

namespace Vantrel.Server;

/// <summary>The skin centre. Scoped to the request.</summary>
public sealed class Skins(ServerDb db, FileStore files, Uploads uploads, DiskSpace disk, TimeProvider time)
{
    public const int MaxArchiveBytes = 256 << 20;

    private const string Folder = "skin/";
    private const int MaxTextures = 64, MaxNameLength = 80, MaxDescriptionLength = 1000;

    /// <summary>Limit for all textures together: each million takes the server 50 ms.</summary>
    private const long MaxPixels = 10L * ImageValidator.MaxPixels;

    public async Task<SkinPackListContent> ListAsync(Paging paging, string keyword, string vehicleGuid)
    {
        string word = Account.WordOf(keyword);
        IQueryable<SkinPack> found = db.Set<SkinPack>().AsNoTracking().Where(skin => skin.SearchKey.Contains(word));
        if (vehicleGuid.Length > 0)
            found = found.Where(skin => skin.VehicleGuid == vehicleGuid);
        int total = await found.CountAsync();
        List<SkinPack> packs = await found.OrderByDescending(skin => skin.CreatedAt).ThenBy(skin => skin.Id).Skip(paging.Skip).Take(paging.Limit).ToListAsync();
        List<string> owners = [.. packs.Select(static skin => skin.OwnerId).OfType<string>()];
        Dictionary<string, string> names = await db.Set<Account>().Where(account => owners.Contains(account.Id))
            .ToDictionaryAsync(account => account.Id, account => account.NickName);
        return new SkinPackListContent
        {
            packs = packs.ConvertAll(skin => Describe(skin, skin.OwnerId is null ? Forum.Operator : names.GetValueOrDefault(skin.OwnerId, ""))),
            pagination = new SkinPackPagination
            {
                page = paging.Page,
                limit = paging.Limit,
                total = total,
                pages = paging.Pages(total),
                hasNext = paging.HasNext(total),
                hasPrev = paging.Page > 1
            }
        };
    }

    /// <summary>
    /// Publishes a skin. Throws <see cref="BadDataException"/> with the reason if it is refused. Players get a new archive, made from the
    /// schema and the textures that it names: nothing else from the author's archive reaches them.
    /// </summary>
    /// <param name="previewIds">IDs of stored pictures.</param>
    public Task<SkinPack> PublishAsync(
        string? ownerId, string archive, string label, string description, IReadOnlyList<string> previewIds) => uploads.UnpackAsync(archive, async folder =>
    {
        (SkinSchema schema, string place) = ReadSchema(folder);
        string[] textures = [.. schema.textures.Select(static texture => texture.textureName).Distinct(StringComparer.OrdinalIgnoreCase)];
        (long Pixels, bool IsLarge)[] sizes = await uploads.RunLimitedAsync(() => Array.ConvertAll(textures, texture =>
        {
            byte[] picture = ReadTexture(place, texture);
            return (ImageValidator.CountPixels(picture, texture), ImageValidator.IsLarge(picture, texture));
        }));
        if (sizes.Sum(static size => size.Pixels) > MaxPixels)
            throw new BadDataException($"its textures have more than {MaxPixels / 1_000_000} million pixels");

        // Games tell skins apart by this GUID. A skin that was made from another player's needs a new GUID.
        if (schema.skinGuid.Length > 0 && await db.Set<SkinPack>().AnyAsync(skin => skin.SkinGuid == schema.skinGuid && skin.OwnerId != ownerId))
            schema.skinGuid = Guid.NewGuid().ToString();

        var pack = new SkinPack
        {
            OwnerId = ownerId,
            SkinGuid = schema.skinGuid,
            SkinName = schema.skinName,
            VehicleName = schema.vehicleName,
            VehicleGuid = schema.vehicleGuid,
            Description = description.Trim(),
            FileId = "",
            FileLabel = label.Length <= MaxNameLength ? label : label[..MaxNameLength],
            PreviewIds = [.. previewIds],
            CreatedAt = time.GetUtcNow().ToUnixTimeMilliseconds()
        };
        pack.SearchKey = Account.KeyOf(pack.SearchText);

        await using FileStream clean = disk.Open(Path.Combine(folder, $"{pack.Id}.modpack"), FileMode.CreateNew, 0);
        var small = new List<byte[]>();
        using (var zip = new ZipArchive(clean, ZipArchiveMode.Create, leaveOpen: true))
        {
            Write(zip, ModPackageInfo.FileName, System.Text.Encoding.UTF8.GetBytes(WebJson.Write(new ModPackageInfo
            {
                modName = schema.skinName,
                description = pack.Description,
                guid = $"skin.{pack.Id}",
                modVersion = 1,
                buildTarget = ModPackageInfo.Universal,
                createdTime = time.GetUtcNow().ToFileTime()
            })));
            Write(zip, Folder + SkinSchema.FileName, System.Text.Encoding.UTF8.GetBytes(WebJson.Write(schema)));
            foreach ((string texture, (_, bool isLarge)) in textures.Zip(sizes))
            {
                small.Add(await uploads.RunLimitedAsync(() => ThumbnailEncoder.Of(ImageValidator.Decode(ReadTexture(place, texture), texture)), isLarge));
                Write(zip, Folder + texture, PhotoMetadata.Remove(ReadTexture(place, texture)));
            }
        }

        pack.FileId = (await files.AddAsync(ownerId, $"{pack.Id}.modpack", clean)).Id;
        foreach (byte[] picture in small)
            pack.TextureIds.Add((await files.AddOwnPictureAsync(ownerId, "texture.png", picture)).Id);
        db.Add(pack);
        await db.SaveChangesAsync();
        return pack;
    });

    /// <param name="by">Must be the owner; null for the operator.</param>
    public async Task<bool> RemoveAsync(string? by, string id)
    {
        if (await db.Set<SkinPack>().FirstOrDefaultAsync(skin => skin.Id == id && (by == null || skin.OwnerId == by)) is not { } pack)
            return false;
        db.Remove(pack);
        await db.SaveChangesAsync();

        // Keep the previews of the operator's skins: other content may use the same files.
        foreach (string file in pack.TextureIds.Concat(pack.OwnerId is null ? [] : pack.PreviewIds).Append(pack.FileId))
            await files.RemoveAsync(file);
        return true;
    }

    private static (SkinSchema Schema, string Place) ReadSchema(string folder)
    {
        string[] found = Directory.GetFiles(folder, SkinSchema.FileName, SearchOption.AllDirectories);
        if (found.Length != 1)
            throw new BadDataException(found.Length == 0 ? $"it has no {SkinSchema.FileName}: export the skin in the game first" : "it holds more than one skin");

        SkinSchema schema = WebJson.Read<SkinSchema>(Uploads.ReadText(found[0])) ?? throw new BadDataException($"its {SkinSchema.FileName} is empty");
        string place = Path.GetDirectoryName(found[0])!;
        if (!IsName(schema.skinName) || schema.skinName.AsSpan().ContainsAny('/', '\\') || !IsName(schema.vehicleName)
            || schema.vehicleGuid.Length > Package.MaxGuidLength || schema.skinGuid.Length > Package.MaxGuidLength
            || schema.skinGuid.Length > 0 && !PortableName.IsValid(schema.skinGuid))
            throw new BadDataException($"its {SkinSchema.FileName} does not say which skin it is, and for which vehicle");
        if (schema.textures.Length is 0 or > MaxTextures)
            throw new BadDataException($"it has {schema.textures.Length} textures");
        if (Array.Find(schema.textures, texture => !PortableName.IsValid(texture.textureName) || !File.Exists(Path.Combine(place, texture.textureName))) is { } missing)
            throw new BadDataException($"its texture '{missing.textureName}' is missing");
        string? odd = Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).Select(Path.GetFileName)
            .FirstOrDefault(name => name is not (SkinSchema.FileName or ModPackageInfo.FileName or SkinSchema.InstalledFileName)
                && !schema.textures.Any(texture => texture.textureName == name));
        if (odd is not null)
            throw new BadDataException($"'{odd}' is not part of a skin");
        return (schema, place);
    }

    /// <summary>Whether the text can be a name. It need not be a valid file name.</summary>
    private static bool IsName(string text) => text.Length > 0 && MessageBounds.ClampName(text, MaxNameLength) == Diacritics.Compose(text);

    private static byte[] ReadTexture(string place, string texture)
    {
        string path = Path.Combine(place, texture);
        if (new FileInfo(path).Length > FileStore.MaxPictureBytes)
            throw new BadDataException($"'{texture}' is larger than {FileStore.MaxPictureBytes >> 20} MB");

        // Refuse JPEGs: from a damaged one, the decoder returns memory that it never cleared, and the thumbnail would show everybody what
        // the server had there.
        byte[] picture = File.ReadAllBytes(path);
        return ImageValidator.IsPng(picture) ? picture : throw new BadDataException($"'{texture}' is not a PNG picture: save it as PNG");
    }

    private static void Write(ZipArchive zip, string name, byte[] content)
    {
        using Stream entry = zip.CreateEntry(name).Open();
        entry.Write(content);
    }

    private static SkinPackSummary Describe(SkinPack skin, string author) => new()
    {
        id = skin.Id,
        authorId = skin.OwnerId ?? "",
        authorName = author,
        skinGuid = skin.SkinGuid,
        skinName = skin.SkinName,
        vehicleName = skin.VehicleName,
        vehicleGuid = skin.VehicleGuid,
        description = skin.Description.Length <= MaxDescriptionLength ? skin.Description : skin.Description[..MaxDescriptionLength],
        textureCount = skin.TextureIds.Count,
        textureThumbnails = skin.TextureIds,
        previewThumbnailResourceId = skin.PreviewIds.FirstOrDefault() ?? "",
        previewImageCount = skin.PreviewIds.Count,
        modpackResourceId = skin.FileId,
        createdAt = DateTimeOffset.FromUnixTimeMilliseconds(skin.CreatedAt).UtcDateTime.ToString("O"),
        updatedAt = DateTimeOffset.FromUnixTimeMilliseconds(skin.CreatedAt).UtcDateTime.ToString("O")
    };
}
