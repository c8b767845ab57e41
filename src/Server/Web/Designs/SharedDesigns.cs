using System.Security.Cryptography;
using WorkshopNetwork.Lobby;

namespace Vantrel.Server;

/// <summary>Designs that players share by codes. Scoped to the request.</summary>
public sealed class SharedDesigns(ServerDb db, FileStore files, Uploads uploads, ViewCounter views, TimeProvider time)
{
    public const int MaxBytes = CmdUploadUgc.LargestFile;

    private const int MaxPerPlayer = 500, MaxListed = MaxPerPlayer;

    /// <summary>Maximum letters of all descriptions in a list, which are cut if necessary. Many lists may be in memory until clients have read them.</summary>
    private const int MaxDescriptionLetters = 256 << 10;

    /// <summary>Letters of share codes, without 0, 1, I and O, which are easily confused.</summary>
    private const string CodeLetters = "23456789ABCDEFGHJKLMNPQRSTUVWXYZ";

    /// <summary>
    /// Stores a design. Throws <see cref="BadDataException"/> with the reason if it is refused, <see cref="LimitException"/> if it exceeds a
    /// limit.
    /// </summary>
    public async Task<SharedDesign> ShareAsync(string? ownerId, DesignForm form, EUgcType kind, byte[] content)
    {
        if (content.Length > MaxBytes)
            throw new LimitException($"it is larger than {MaxBytes >> 20} MB");
        DesignSummary shape = await uploads.RunLimitedAsync(() => DesignSummary.Read(content, form, kind), isLarge: content.Length > 1 << 20);
        if (ownerId is not null && await db.Set<SharedDesign>().CountAsync(design => design.OwnerId == ownerId) >= MaxPerPlayer)
            throw new LimitException($"you share {MaxPerPlayer} designs already");

        StoredFile file = await files.AddAsync(ownerId, "design", new MemoryStream(content));
        var design = new SharedDesign
        {
            Code = RandomNumberGenerator.GetString(CodeLetters, 8),
            Form = form,
            Kind = kind,
            OwnerId = ownerId,
            FileId = file.Id,
            Guid = shape.Guid,
            Name = shape.Name,
            NameKey = Account.KeyOf(shape.Name),
            Description = shape.Description,
            CreatedAt = time.GetUtcNow().ToUnixTimeMilliseconds()
        };
        db.Add(design);
        try
        {
            await db.SaveChangesAsync();
        }
        catch (QuotaExceededException)
        {
            await files.RollBackAsync();
            throw;
        }

        return design;
    }

    public async Task<SharedDesign?> FindAsync(string code, DesignForm form) => await FindAsync(code) is { } design && design.Form == form ? design : null;

    public Task<SharedDesign?> FindAsync(string code)
    {
        code = Diacritics.ToHalfWidth(code).Trim().ToUpperInvariant();
        return db.Set<SharedDesign>().AsNoTracking().FirstOrDefaultAsync(design => design.Code == code);
    }

    /// <summary>Opens the design's file, and counts a download. Null if the file is gone or blocked.</summary>
    public async Task<FileStream?> FetchAsync(SharedDesign design)
    {
        if (await files.FindAsync(design.FileId) is not { } file || files.TryOpen(file) is not { } content)
            return null;
        views.Designs.Add(design.Code, 1);
        return content;
    }

    /// <param name="name">Part of the name, or the code; empty for all.</param>
    public async Task<List<SharedDesign>> ListAsync(DesignForm form, EUgcType kind, string name = "", bool mostLikedFirst = false, string? ownerId = null)
    {
        string word = Account.WordOf(name);
        IQueryable<SharedDesign> found = db.Set<SharedDesign>().AsNoTracking().Where(design => design.Form == form);
        if (kind is EUgcType.EUgcTypeVehicle or EUgcType.EUgcTypeMap)
            found = found.Where(design => design.Kind == kind);
        if (word.Length > 0)
            found = found.Where(design => design.NameKey.Contains(word) || design.Code == word);
        if (ownerId is not null)
            found = found.Where(design => design.OwnerId == ownerId);
        found = mostLikedFirst
            ? found.OrderByDescending(design => db.Set<DesignVote>().Count(vote => vote.Code == design.Code && vote.IsLike))
                .ThenByDescending(design => design.DownloadCount).ThenByDescending(design => design.CreatedAt)
            : found.OrderByDescending(design => design.CreatedAt);
        List<SharedDesign> designs = await found.Take(MaxListed).ToListAsync();
        designs.ForEach(design => design.DownloadCount += (int)views.Designs.Of(design.Code));
        return designs;
    }

    public async Task<List<UgcInfo>> DescribeAsync(List<SharedDesign> designs)
    {
        List<string> codes = designs.ConvertAll(static design => design.Code), owners = [.. designs.Select(static design => design.OwnerId).OfType<string>()];
        Dictionary<string, string> names = await db.Set<Account>().Where(account => owners.Contains(account.Id))
            .ToDictionaryAsync(account => account.Id, account => account.NickName);
        var votes = await db.Set<DesignVote>().Where(vote => codes.Contains(vote.Code)).GroupBy(vote => new { vote.Code, vote.IsLike })
            .Select(group => new { group.Key.Code, group.Key.IsLike, Count = group.Count() }).ToListAsync();

        // Votes refer to a design by this GUID. It is the code, since two players may share the same design.
        return designs.ConvertAll(design => new UgcInfo
        {
            Guid = design.Code,
            ShareCode = design.Code,
            DefinedName = design.Name,
            Description = MessageBounds.Clamp(design.Description, MaxDescriptionLetters / designs.Count),
            Author = design.OwnerId is null ? Forum.Operator : names.GetValueOrDefault(design.OwnerId, ""),
            LikeCount = votes.Find(vote => vote.Code == design.Code && vote.IsLike)?.Count ?? 0,
            DislikeCount = votes.Find(vote => vote.Code == design.Code && !vote.IsLike)?.Count ?? 0,
            DownloadCount = design.DownloadCount
        });
    }

    /// <summary>Sets the player's vote, which replaces an earlier one.</summary>
    public async Task<bool> VoteAsync(string userId, string code, bool isLike)
    {
        if (await FindAsync(code, DesignForm.Record) is not { } design)
            return false;

        db.Add(new DesignVote { Code = design.Code, UserId = userId, IsLike = isLike });
        if (!await db.TrySaveAsync())
            await db.Set<DesignVote>().Where(vote => vote.Code == design.Code && vote.UserId == userId).ExecuteUpdateAsync(set => set.SetProperty(vote => vote.IsLike, isLike));
        return true;
    }

    /// <param name="by">Must be the owner; null for the operator.</param>
    public async Task<bool> RemoveAsync(string? by, string code)
    {
        if (await db.Set<SharedDesign>().FirstOrDefaultAsync(design => design.Code == code && (by == null || design.OwnerId == by)) is not { } design)
            return false;
        db.Remove(design);
        await db.SaveChangesAsync();
        await files.RemoveAsync(design.FileId);
        return true;
    }
}
