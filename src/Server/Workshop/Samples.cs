using Microsoft.Extensions.Options;
using WorkshopNetwork.Lobby;

namespace Vantrel.Server;

/// <summary>Publishes samples on a new server, so that it does not begin empty.</summary>
public sealed class Samples(IServiceScopeFactory scopes, Uploads uploads, IOptions<WorkshopSettings> settings, IOptions<ServerSettings> server, ILogger<Samples> log)
{
    private string Folder => settings.Value.Samples.Length > 0 ? settings.Value.Samples
        : AppContext.GetData("Tarnhold.Samples") as string ?? Path.Combine(AppContext.BaseDirectory, "samples");

    /// <summary>
    /// Marker file that exists while the samples are being published: a server that is stopped during its first start publishes the rest at
    /// the next one.
    /// </summary>
    private string Unfinished => Path.Combine(server.Value.Data, "samples-unfinished");

    /// <summary>Marks the server as new. Must be called before the database is created.</summary>
    public void Begin() => PrivateFile.Write(Unfinished, []);

    /// <summary>Publishes the missing samples, if the server is new.</summary>
    public async Task PublishAsync()
    {
        string list = Path.Combine(Folder, SampleList.FileName);
        if (File.Exists(Unfinished) && File.Exists(list))
            await TryAsync(SampleList.FileName, _ => PublishAllAsync(list));
        File.Delete(Unfinished);
    }

    private async Task PublishAllAsync(string list)
    {
        SampleList samples = WebJson.Read<SampleList>(await File.ReadAllTextAsync(list)) ?? new();
        foreach (SamplePackage package in samples.packages)
            await TryAsync(package.file, services => PublishAsync(services, package));
        foreach (SampleSkin skin in samples.skins)
        {
            await TryAsync(skin.file, async services =>
            {
                if (await services.GetRequiredService<ServerDb>().Set<SkinPack>().AnyAsync(pack => pack.OwnerId == null && pack.FileLabel == skin.file))
                    return;

                string[] preview = skin.picture.Length > 0 ? [await StoreAsync(services, skin.picture)] : [];
                await WithCopyAsync(skin.file, path => services.GetRequiredService<Skins>().PublishAsync(null, path, skin.file, skin.description, preview));
            });
        }

        foreach ((SampleDesign design, EUgcType kind) in samples.vehicles.Select(static design => (design, EUgcType.EUgcTypeVehicle))
            .Concat(samples.maps.Select(static design => (design, EUgcType.EUgcTypeMap))))
        {
            foreach ((string file, DesignForm form) in new[] { (design.json, DesignForm.Json), (design.record, DesignForm.Record) }.Where(static pair => pair.Item1.Length > 0))
            {
                await TryAsync(file, async services =>
                {
                    if (!await services.GetRequiredService<ServerDb>().Set<SharedDesign>()
                        .AnyAsync(shared => shared.OwnerId == null && shared.Form == form && shared.Name == design.name))
                        await services.GetRequiredService<SharedDesigns>().ShareAsync(null, form, kind, await File.ReadAllBytesAsync(Path.Combine(Folder, file)));
                });
            }
        }

        // Keep an operator's own site.json, even beside a new database.
        string site = Path.Combine(Folder, "site.json"), current = Path.Combine(server.Value.Data, "site.json");
        if (File.Exists(site) && (!File.Exists(current) || WithoutStored(current) == WithoutStored(site)))
            await TryAsync(site, async services => log.LogInformation("{Loaded}", await services.GetRequiredService<SiteLoader>().LoadAsync(site)));
    }

    /// <summary>The content without posts and pictures, which loading stores elsewhere.</summary>
    private static string WithoutStored(string site)
    {
        SiteFile content = WebJson.Read<SiteFile>(File.ReadAllText(site)) ?? new();
        content.posts = [];
        content.campaigns.ForEach(static campaign => campaign.coverImageId = "");
        content.promotions.ForEach(static promotion => promotion.imageResourceId = "");
        return WebJson.Write(content);
    }

    private async Task TryAsync(string name, Func<IServiceProvider, Task> publish)
    {
        try
        {
            await using AsyncServiceScope scope = scopes.CreateAsyncScope();
            await publish(scope.ServiceProvider);
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            log.LogWarning("The sample {Name} is left out: {Problem}", name, e.Message);
        }
    }

    private async Task PublishAsync(IServiceProvider services, SamplePackage sample)
    {
        var pictures = new List<string>();
        foreach (string picture in sample.pictures)
            pictures.Add(await StoreAsync(services, picture));
        Package package = await WithCopyAsync(sample.file, path =>
            services.GetRequiredService<Publisher>().PublishAsync(null, path, sample.file, new PublishForm { PictureIds = pictures }));
        package.IsFeatured = sample.isFeatured;
        await services.GetRequiredService<ServerDb>().SaveChangesAsync();
        services.GetRequiredService<Catalogue>().Invalidate();
    }

    private async Task<string> StoreAsync(IServiceProvider services, string picture)
    {
        await using FileStream content = File.OpenRead(Path.Combine(Folder, picture));
        return (await services.GetRequiredService<FileStore>().AddPictureAsync(null, picture, content)).Id;
    }

    // Works on a copy, as publishing may change the archive.
    private async Task<T> WithCopyAsync<T>(string file, Func<string, Task<T>> work)
    {
        string copy = Path.Combine(Directory.CreateDirectory(uploads.Folder).FullName, Tickets.NewRandomId());
        try
        {
            File.Copy(Path.Combine(Folder, file), copy);
            return await work(copy);
        }
        finally
        {
            RetryingFile.Delete(copy);
        }
    }
}
