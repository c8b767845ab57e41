using System.IO.Compression;
using Microsoft.Extensions.Options;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;

namespace Vantrel.Server;

/// <summary>The skin centre. One for each request.</summary>
public sealed class Skins(ServerDb db, FileStore files, IOptions<ServerSettings> server, TimeProvider time)
{
    public const int LargestArchive = 256 << 20;

    private const string Schema = "skin_schema.json", Description = "package.json", Folder = "skin/";
    private const int MostTextures = 64, LongestName = 80, LongestDescription = 1000;

    public async Task<SkinPackListContent> ListAsync(Paging paging, string keyword, string vehicleGuid)
    {
        string key = Account.KeyOf(keyword);
        IQueryable<SkinPack> found = db.Set<SkinPack>().AsNoTracking().Where(skin => skin.SearchKey.Contains(key));
        if (vehicleGuid.Length > 0)
            found = found.Where(skin => skin.VehicleGuid == vehicleGuid);
        int total = await found.CountAsync();
        List<SkinPack> packs = await found.OrderByDescending(skin => skin.CreatedAt).ThenBy(skin => skin.Id).Skip(paging.Skip).Take(paging.Limit).ToListAsync();
        List<string> owners = [.. packs.Select(static skin => skin.OwnerId).OfType<string>()];
        Dictionary<string, string> names = await db.Set<Account>().Where(account => owners.Contains(account.Id)).ToDictionaryAsync(account => account.Id, account => account.NickName);
        return new SkinPackListContent
        {
            packs = packs.ConvertAll(skin => Describe(skin, skin.OwnerId is null ? Forum.Operator : names.GetValueOrDefault(skin.OwnerId, ""))),
            pagination = new SkinPackPagination { page = paging.Page, limit = paging.Limit, total = total, pages = paging.Pages(total), hasNext = paging.HasNext(total), hasPrev = paging.Page > 1 }
        };
    }

    /// <summary>
    /// Throws <see cref="BadDataException"/> with what the author has to change. What players get is an archive made anew, of the schema and
    /// the textures that it names: nothing else that was sent reaches them.
    /// </summary>
    /// <param name="previewIds">Ids of stored pictures.</param>
    public async Task<SkinPack> PublishAsync(string? ownerId, string archive, string label, string description, IReadOnlyList<string> previewIds)
    {
        string folder = Path.Combine(Upload.Folder(server.Value), Tickets.RandomWord());
        try
        {
            await Task.Run(() => ZipFolder.Unpack(archive, folder, static (entry, fault) => throw new BadDataException($"'{entry}' {fault}")));
            (SkinSchema schema, string place) = ReadSchema(folder);
            var pack = new SkinPack
            {
                OwnerId = ownerId,
                SkinGuid = schema.skinGuid,
                SkinName = schema.skinName,
                VehicleName = schema.vehicleName,
                VehicleGuid = schema.vehicleGuid,
                Description = description.Trim(),
                SearchKey = Account.KeyOf($"{schema.skinName} {schema.vehicleName} {description}"),
                FileId = "",
                FileLabel = label.Length <= LongestName ? label : label[..LongestName],
                PreviewIds = [.. previewIds],
                CreatedAt = time.GetUtcNow().ToUnixTimeMilliseconds()
            };

            var clean = new MemoryStream();
            var small = new List<byte[]>();
            using (var zip = new ZipArchive(clean, ZipArchiveMode.Create, leaveOpen: true))
            {
                Write(zip, Description, System.Text.Encoding.UTF8.GetBytes(WebJson.Write(new ModPackageInfo
                {
                    modName = schema.skinName,
                    description = pack.Description,
                    guid = $"skin.{pack.Id}",
                    modVersion = 1,
                    buildTarget = "Universal",
                    createdTime = time.GetUtcNow().ToFileTime()
                })));
                Write(zip, Folder + Schema, System.Text.Encoding.UTF8.GetBytes(WebJson.Write(schema)));
                foreach (string texture in schema.textures.Select(static texture => texture.textureName).Distinct(StringComparer.OrdinalIgnoreCase))
                {
                    if (new FileInfo(Path.Combine(place, texture)).Length > FileStore.LargestPicture)
                        throw new BadDataException($"'{texture}' has more than {FileStore.LargestPicture >> 20} MB");
                    byte[] picture = await File.ReadAllBytesAsync(Path.Combine(place, texture));
                    FileStore.CheckPicture(picture, texture);
                    Write(zip, Folder + texture, picture);
                    small.Add(SmallPicture.Of(picture));
                }
            }

            foreach (byte[] picture in small)
                pack.TextureIds.Add((await files.AddPictureAsync(ownerId, "texture.png", new MemoryStream(picture))).Id);
            pack.FileId = (await files.AddAsync(ownerId, $"{pack.Id}.modpack", clean)).Id;
            db.Add(pack);
            await db.SaveChangesAsync();
            return pack;
        }
        finally
        {
            if (Directory.Exists(folder))
                Directory.Delete(folder, recursive: true);
        }
    }

    public async Task<bool> RemoveAsync(string ownerId, string id)
    {
        if (await db.Set<SkinPack>().FirstOrDefaultAsync(skin => skin.Id == id && skin.OwnerId == ownerId) is not { } pack)
            return false;
        db.Remove(pack);
        await db.SaveChangesAsync();
        foreach (string file in pack.TextureIds.Concat(pack.PreviewIds).Append(pack.FileId))
            await files.RemoveAsync(new StoredFile { Id = file, Name = "" });
        return true;
    }

    private static (SkinSchema Schema, string Place) ReadSchema(string folder)
    {
        string[] found = Directory.GetFiles(folder, Schema, SearchOption.AllDirectories);
        if (found.Length != 1)
            throw new BadDataException(found.Length == 0 ? $"it has no {Schema}: export the skin in the game first" : "it holds more than one skin");

        SkinSchema schema = WebJson.Read<SkinSchema>(Upload.ReadText(found[0])) ?? throw new BadDataException($"its {Schema} says nothing");
        string place = Path.GetDirectoryName(found[0])!;
        if (schema.skinName.Length > LongestName || schema.vehicleName.Length > LongestName || !PortableName.IsValid(schema.skinName) || !PortableName.IsValid(schema.vehicleName)
            || schema.vehicleGuid.Length > Package.LongestGuid || schema.skinGuid.Length > Package.LongestGuid || schema.skinGuid.Length > 0 && !PortableName.IsValid(schema.skinGuid))
            throw new BadDataException($"its {Schema} does not say which skin it is, and for which vehicle");
        if (schema.textures.Length is 0 or > MostTextures)
            throw new BadDataException($"it has {schema.textures.Length} textures");
        if (Array.Find(schema.textures, texture => !PortableName.IsValid(texture.textureName) || !File.Exists(Path.Combine(place, texture.textureName))) is { } missing)
            throw new BadDataException($"its texture '{missing.textureName}' is missing");
        string? odd = Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).Select(Path.GetFileName)
            .FirstOrDefault(name => name is not (Schema or Description) && !schema.textures.Any(texture => texture.textureName == name));
        if (odd is not null)
            throw new BadDataException($"'{odd}' is no part of a skin");
        return (schema, place);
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
        description = skin.Description.Length <= LongestDescription ? skin.Description : skin.Description[..LongestDescription],
        fileLabel = skin.FileLabel,
        textureCount = skin.TextureIds.Count,
        textureThumbnails = skin.TextureIds,
        previewThumbnailResourceId = skin.PreviewIds.FirstOrDefault() ?? "",
        previewImageCount = skin.PreviewIds.Count,
        modpackResourceId = skin.FileId,
        createdAt = DateTimeOffset.FromUnixTimeMilliseconds(skin.CreatedAt).UtcDateTime.ToString("O"),
        updatedAt = DateTimeOffset.FromUnixTimeMilliseconds(skin.CreatedAt).UtcDateTime.ToString("O")
    };
}
