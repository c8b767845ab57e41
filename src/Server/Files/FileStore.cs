using System.IO.Hashing;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>Stores pictures, packages and designs in the data folder. Scoped to the request.</summary>
public sealed class FileStore(ServerDb db, IOptions<ServerSettings> server, IOptions<FileSettings> settings,
    Uploads uploads, DiskSpace disk, SubnetQuotas quotas, TimeProvider time)
{
    public const int MaxPictureBytes = 16 << 20;

    /// <summary>IDs of the files that this request has stored.</summary>
    private readonly List<string> _new = [];

    private string Folder => Path.Combine(server.Value.Data, "files");

    /// <summary>Folder for files that are still being stored.</summary>
    private string Incoming => Path.Combine(Folder, "new");

    public string PathOf(StoredFile file) => PathOf(file.Id);

    /// <summary>Opens a file for reading; null if it is gone. It can be deleted meanwhile, and the reader still gets all of it.</summary>
    public FileStream? TryOpen(StoredFile file)
    {
        try
        {
            return new FileStream(PathOf(file), FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete,
                bufferSize: 0, FileOptions.Asynchronous | FileOptions.SequentialScan);
        }
        catch (Exception e) when (e is FileNotFoundException or DirectoryNotFoundException)
        {
            return null;
        }
    }

    public Task<StoredFile?> FindAsync(string id) => db.Set<StoredFile>().AsNoTracking().FirstOrDefaultAsync(file => file.Id == id && !file.IsBlocked);

    /// <summary>
    /// Stores a picture. One from a player loses metadata such as its location. Throws <see cref="BadDataException"/> if it is refused.
    /// </summary>
    public async Task<StoredFile> AddPictureAsync(string? ownerId, string name, Stream content)
    {
        if (content.Length > MaxPictureBytes)
            throw new LimitException($"the picture is larger than {MaxPictureBytes >> 20} MB");

        // Read the content again for each step, and only when the step's turn has come: waiting pictures would fill the memory.
        (string type, bool isLarge) = await uploads.RunLimitedAsync(() =>
        {
            byte[] picture = ReadAll(content);
            return ImageValidator.CountPixels(picture, name) <= WebPicture.MaxPixels
                ? (ImageValidator.TypeOf(picture, name), ImageValidator.IsLarge(picture, name))
                : throw new LimitException($"'{name}' has more than {WebPicture.MaxPixels / 1_000_000} million pixels, and games show no larger ones: make it smaller");
        });
        await uploads.RunLimitedAsync(() => ImageValidator.Decode(ReadAll(content), name), isLarge);

        // The operator's pictures stay unchanged, since they are compared by their bytes.
        Stream stored = ownerId is null ? content : new MemoryStream(await uploads.RunLimitedAsync(() => PhotoMetadata.Remove(ReadAll(content))));
        return await AddAsync(ownerId, name, stored, type);
    }

    /// <summary>Stores the pictures of a form, and returns their IDs.</summary>
    public async Task<List<string>> AddPicturesAsync(string ownerId, List<IFormFile> pictures)
    {
        var ids = new List<string>();
        foreach (IFormFile picture in pictures)
        {
            await using Stream content = picture.OpenReadStream();
            ids.Add((await AddPictureAsync(ownerId, picture.FileName, content)).Id);
        }

        return ids;
    }

    /// <summary>Finds an identical picture among the operator's files, so that it need not be stored twice.</summary>
    public async Task<StoredFile?> FindOwnPictureAsync(Stream content)
    {
        var hash = new XxHash32();
        await hash.AppendAsync(content);
        content.Position = 0;
        (long size, uint sum) = (content.Length, hash.GetCurrentHashAsUInt32());
        return await db.Set<StoredFile>().AsNoTracking().FirstOrDefaultAsync(file =>
            file.OwnerId == null && file.PictureType != "" && !file.IsBlocked && file.Size == size && file.XxHash32 == sum);
    }

    /// <summary>Stores a picture that this server has made.</summary>
    public Task<StoredFile> AddOwnPictureAsync(string? ownerId, string name, byte[] png) => AddAsync(ownerId, name, new MemoryStream(png), "image/png");

    /// <summary>Stores a file. Throws <see cref="LimitException"/> if that exceeds a limit.</summary>
    public Task<StoredFile> AddAsync(string? ownerId, string name, Stream content) => AddAsync(ownerId, name, content, "");

    /// <summary>Removes all files that this request has stored. Called when the request is refused.</summary>
    public async Task RollBackAsync()
    {
        foreach (string id in _new)
            await RemoveAsync(id);
        _new.Clear();
    }

    public async Task RemoveAsync(string id)
    {
        await db.Set<StoredFile>().Where(file => file.Id == id).ExecuteDeleteAsync();
        RetryingFile.Delete(PathOf(id));
    }

    /// <summary>
    /// Cleans up after an earlier server. Files of an interrupted upload get their place if the database knows them, and are deleted
    /// otherwise. Files from a server on Windows may have to move: there "aB" and "Ab" are one folder, and on Linux many files would be
    /// missing.
    /// </summary>
    public async Task RecoverAsync()
    {
        foreach (string path in Directory.CreateDirectory(Incoming).GetFiles().Select(static file => file.FullName))
        {
            string id = Path.GetFileName(path);
            if (await db.Set<StoredFile>().AnyAsync(file => file.Id == id))
                MoveToPlace(path, id);
            else if (Tickets.IsRandomId(id))
                RetryingFile.Delete(path);
        }

        // Skip folders that cannot be opened: a separate disk has a folder "lost+found", which only root may open.
        foreach (string path in Directory.GetFiles(Folder, "*", new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = true }))
        {
            string id = Path.GetFileName(path);
            if (Tickets.IsRandomId(id) && !File.Exists(PathOf(id)))
                MoveToPlace(path, id);
        }
    }

    /// <summary>Removes all files of an account.</summary>
    public async Task RemoveAllAsync(string ownerId)
    {
        foreach (StoredFile file in await db.Set<StoredFile>().AsNoTracking().Where(file => file.OwnerId == ownerId).ToListAsync())
            await RemoveAsync(file.Id);
    }

    private string PathOf(string id) => Path.Combine(Folder, id[..2], id);

    private void MoveToPlace(string path, string id)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(PathOf(id))!);
        RetryingFile.Move(path, PathOf(id), overwrite: true);
    }

    private async Task<StoredFile> AddAsync(string? ownerId, string name, Stream content, string pictureType)
    {
        content.Position = 0;
        await CheckQuotaAsync(ownerId, content.Length);
        quotas.Consume(QuotaKind.Files, content.Length);

        var file = new StoredFile { OwnerId = ownerId, Name = name, PictureType = pictureType, Size = content.Length, CreatedAt = time.GetUtcNow().ToUnixTimeMilliseconds() };
        string incoming = Path.Combine(Incoming, file.Id);

        try
        {
            var hash = new XxHash32();
            await using (FileStream to = disk.Open(incoming, FileMode.CreateNew, content.Length))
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
            RetryingFile.Delete(incoming);
            throw;
        }

        MoveToPlace(incoming, file.Id);
        try
        {
            // Check the quota again: parallel uploads have not seen each other before.
            await CheckQuotaAsync(ownerId, 0);
        }
        catch (LimitException)
        {
            await RemoveAsync(file.Id);
            throw;
        }

        _new.Add(file.Id);
        return file;
    }

    private async Task CheckQuotaAsync(string? ownerId, long more)
    {
        if (ownerId is not null && await db.Set<StoredFile>().Where(file => file.OwnerId == ownerId).SumAsync(file => file.Size) + more > (long)settings.Value.MostPerPlayer << 20)
            throw new LimitException("this account has used up its space here");
    }

    private static byte[] ReadAll(Stream content)
    {
        byte[] bytes = new byte[content.Length];
        content.Position = 0;
        content.ReadExactly(bytes);
        return bytes;
    }
}
