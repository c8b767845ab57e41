using System.IO.Hashing;
using Microsoft.Extensions.Options;
using StbImageSharp;

namespace Vantrel.Server;

/// <summary>Keeps pictures, packages and designs in the data folder. One for each request.</summary>
public sealed class FileStore(ServerDb db, IOptions<ServerSettings> server, IOptions<FileSettings> settings, TimeProvider time)
{
    public const int LargestPicture = 16 << 20;

    private const int LongestEdge = 8192, MostPixels = 40_000_000;

    /// <summary>A JPEG in a single colour has 250.</summary>
    private const long MostPixelsPerByte = 1000;

    private string Folder => Path.Combine(server.Value.Data, "files");

    /// <summary>Where files lie until the database knows them.</summary>
    private string Incoming => Path.Combine(Folder, "new");

    public string PathOf(StoredFile file) => Path.Combine(Folder, file.Id[..2], file.Id);

    public Task<StoredFile?> FindAsync(string id) => db.Set<StoredFile>().AsNoTracking().FirstOrDefaultAsync(file => file.Id == id && !file.IsBlocked);

    /// <summary>Throws <see cref="BadDataException"/> for whatever is no picture that games can show.</summary>
    public async Task<StoredFile> AddPictureAsync(string? ownerId, string name, Stream content)
    {
        var bytes = new MemoryStream();
        await CopyAsync(content, bytes, LargestPicture);
        return await AddAsync(ownerId, name, bytes, CheckPicture(bytes.ToArray(), name));
    }

    /// <summary>Throws <see cref="BadDataException"/> if there is no room for it.</summary>
    public Task<StoredFile> AddAsync(string? ownerId, string name, Stream content) => AddAsync(ownerId, name, content, "");

    public async Task RemoveAsync(StoredFile file)
    {
        await db.Set<StoredFile>().Where(other => other.Id == file.Id).ExecuteDeleteAsync();
        File.Delete(PathOf(file));
    }

    /// <summary>After a server that was ended in the middle of an upload: what the database knows gets its place, and the rest goes.</summary>
    public async Task TidyAsync()
    {
        foreach (string path in Directory.CreateDirectory(Incoming).GetFiles().Select(static file => file.FullName))
        {
            string id = Path.GetFileName(path);
            if (await db.Set<StoredFile>().AsNoTracking().FirstOrDefaultAsync(file => file.Id == id) is { } known)
                File.Move(path, PathOf(known), overwrite: true);
            else
                File.Delete(path);
        }
    }

    /// <summary>What goes with an account.</summary>
    public async Task RemoveAllAsync(string ownerId)
    {
        foreach (StoredFile file in await db.Set<StoredFile>().AsNoTracking().Where(file => file.OwnerId == ownerId).ToListAsync())
            await RemoveAsync(file);
    }

    /// <summary>Throws <see cref="BadDataException"/> for whatever is no picture that games can show. The size is read from its head first: a small file can claim any.</summary>
    /// <returns>What browsers call its kind.</returns>
    public static string CheckPicture(byte[] picture, string name)
    {
        ReadOnlySpan<byte> png = [0x89, 0x50, 0x4E, 0x47], jpeg = [0xFF, 0xD8, 0xFF];
        string type = picture.AsSpan().StartsWith(png) ? "image/png" : picture.AsSpan().StartsWith(jpeg) ? "image/jpeg" : "";
        try
        {
            if (type.Length == 0 || ImageInfo.FromStream(new EndingStream(picture)) is not { } info)
                throw new BadDataException($"'{name}' is no PNG or JPEG picture");
            if (info.Width is <= 0 or > LongestEdge || info.Height is <= 0 or > LongestEdge || (long)info.Width * info.Height > MostPixels)
                throw new BadDataException($"'{name}' is too large: {info.Width} x {info.Height} pixels");
            if (type == "image/jpeg" && (long)info.Width * info.Height > picture.Length * MostPixelsPerByte)
                throw new BadDataException($"'{name}' claims more pixels than it can hold");
            if (!PngContent.IsSound(picture))
                throw new BadDataException($"'{name}' is damaged, or unpacks to more than its pixels need");
            ImageResult.FromStream(new EndingStream(picture));
            return type;
        }
        catch (Exception e) when (e is not (BadDataException or OutOfMemoryException))
        {
            throw new BadDataException($"'{name}' is damaged: {e.Message}", e);
        }
    }

    private async Task<StoredFile> AddAsync(string? ownerId, string name, Stream content, string pictureType)
    {
        content.Position = 0;
        long kept = ownerId is null ? 0 : await db.Set<StoredFile>().Where(file => file.OwnerId == ownerId).SumAsync(file => file.Size);
        if (kept + content.Length > (long)settings.Value.MostPerPlayer << 20)
            throw new BadDataException("this account has no room left here");

        var file = new StoredFile { OwnerId = ownerId, Name = name, PictureType = pictureType, Size = content.Length, CreatedAt = time.GetUtcNow().ToUnixTimeMilliseconds() };
        string path = PathOf(file), incoming = Path.Combine(Directory.CreateDirectory(Incoming).FullName, file.Id);
        if (new DriveInfo(Directory.CreateDirectory(Path.GetDirectoryName(path)!).FullName).AvailableFreeSpace - content.Length < (long)settings.Value.RoomToLeave << 20)
            throw new BadDataException("the server has no room left");

        try
        {
            var hash = new XxHash32();
            await using (FileStream to = new(incoming, FileMode.CreateNew, FileAccess.Write))
            {
                byte[] buffer = new byte[1 << 17];
                while (await content.ReadAsync(buffer) is > 0 and var count)
                {
                    hash.Append(buffer.AsSpan(0, count));
                    await to.WriteAsync(buffer.AsMemory(0, count));
                }
            }

            file.XxHash32 = hash.GetCurrentHashAsUInt32();
            db.Add(file);
            await db.SaveChangesAsync();
        }
        catch
        {
            File.Delete(incoming);
            throw;
        }

        File.Move(incoming, path);
        return file;
    }

    private static async Task CopyAsync(Stream from, Stream to, int most)
    {
        byte[] buffer = new byte[1 << 16];
        while (await from.ReadAsync(buffer) is > 0 and var count)
        {
            if (to.Length + count > most)
                throw new BadDataException($"the picture has more than {most >> 20} MB");
            await to.WriteAsync(buffer.AsMemory(0, count));
        }
    }
}
