/*
 * Installs skin packs from a server in the test process into a headless game, once through the
 * garage's panel and otherwise by calling the download directly. The constructor waits until the
 * garage has a loaded vehicle, because tests make packs for it. Pack builds an archive, WithServer
 * puts it on the server, and Install downloads it under the fixed id "one", so repeated calls
 * concern the same pack. Skins end up as folders below the game's mods, which Folders finds and
 * Dispose deletes.
 */
#pragma warning disable RS0030 // Tests that step a game cannot await the server on its thread.
using System.IO.Compression;
using Avalonia.Controls;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Engine;
using Vantrel.Server;
using Vantrel.Tests.Assets;
using Vantrel.Tests.Garage;
using Vantrel.Tests.Services;
using Vantrel.Tests.UI.Framework;
using Xunit;
using Installed = Vantrel.Core.VehicleCustomTextureManager;

namespace Vantrel.Tests.WorkshopOnline;

/// <summary>Skins come from a real server into the garage.</summary>
public sealed class SkinCenterTests : IDisposable
{
    private readonly OnlineHome _home = new();
    private readonly HeadlessGame _game;

    public SkinCenterTests()
    {
        _game = _home.Start(_home.Register("Ana"));
        _game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 120);
        VtrEventManager.FastDispatchEvent<LoginPlayEvent>();
        _game.RunUntil(static () => GarageManager.Instance.GetVehicle() is { IsLoaded: true }, atMostSeconds: 60);
    }

    /// <summary>
    /// Read from the disk at each use, and only at the top level, so the nested SkinCenter/one of
    /// the earlier layout counts as its parent folder alone.
    /// </summary>
    private static string[] Folders => Directory.GetDirectories(GamePaths.Mods, "*SkinCenter*");

    public void Dispose()
    {
        _game.Dispose();
        _home.Dispose();
        foreach (string folder in Folders.Append(Path.Combine(GamePaths.Mods, ResourceConsts.REPLACED_DIR)))
            RetryingFile.DeleteFolder(folder);
    }

    [Fact]
    public void A_shared_skin_is_installed_and_worn()
    {
        VehicleInfo vehicle = GarageWork.Vehicle.VehicleInfo!;
        WithServer(async services => await services.GetRequiredService<Skins>().PublishAsync(null, Write(Pack(vehicle, "paint.png")), "red.zip", "All red", []));
        UDocUIManager.Instance.ShowGameComponentUI(UDocUIEnum.CAMOUFLAGE_PANEL);
        _game.RunUntil(static () => UDocUIManager.Instance.IsUIShown(UDocUIEnum.CAMOUFLAGE_PANEL), atMostSeconds: 10);
        _game.Run(0.1f);
        var view = _game.View<CamouflagePanel_ViewBinding>();
        _game.ScrollAndClick(view.SkinCenterButton);
        _game.RunUntil(() => view.SkinCenterGrid.Children.Count == 1, atMostSeconds: 20);
        Assert.Equal("Red", view.SkinCenterDetailTitleLabel.Text);

        _game.Run(0.1f);
        _game.Click(view.SkinCenterPrimaryButton);
        _game.RunUntil(static () => Installed.Instance.HasRegisteredSkin("red"), atMostSeconds: 20);
        _game.Run(0.1f);
        _game.Click(view.SkinCenterLocalButton);
        _game.Run(0.1f);
        // The same button did the download above; in the local list it puts the skin on.
        _game.Click(view.SkinCenterPrimaryButton);
        RegisteredSkin skin = Assert.Single(Installed.Instance.GetRegisteredSkins(vehicle.GetVehicleName()));
        // The description has to come from the server, since Pack writes none into the archive.
        Assert.Equal(("All red", skin.folderPath), (skin.CenterMetadata!.description, Installed.GetSelectedLocalCustomTexture(vehicle.GetVehicleName())));
        // A skin is a mod like others, and is removed like them.
        IModPackageView mod = Assert.Single(AssetBundleManager.GetPackageInfos(isResolvedPackage: true), static package => package.GetDisplayName("EN") == "Red");
        _game.RunUntilCompleted(ModRemoval.DeletePackagesAsync([mod]));
        Assert.False(Installed.Instance.HasRegisteredSkin("red"));
        Assert.Empty(Folders);
        Assert.Empty(_game.Errors);
        Installed.ClearLocalCustomTexture(vehicle.GetVehicleName());
    }

    [Fact]
    public void A_skin_of_an_earlier_game_moves_to_where_every_system_finds_packages_and_stays_on()
    {
        VehicleInfo vehicle = GarageWork.Vehicle.VehicleInfo!;
        string earlier = Directory.CreateDirectory(Path.Combine(GamePaths.Mods, "SkinCenter", "one")).FullName;
        File.WriteAllText(Path.Combine(earlier, SkinSchema.FileName), RecordJson.Write(new SkinSchema { vehicleName = vehicle.GetVehicleName(), skinName = "Red" }));
        SkinSchemaFilesLoader.Load(ResourceConsts.GetModDir());
        // The choice points to the old folder, and must follow the skin when that folder goes
        // away.
        Installed.SelectLocalCustomTexture(vehicle.GetVehicleName(), earlier);

        Assert.True(Install(Pack(vehicle, "paint.png")).IsSuccess);
        SkinSchemaFilesLoader.Load(ResourceConsts.GetModDir());   // as the next start does
        RegisteredSkin skin = Assert.Single(Installed.Instance.GetRegisteredSkins(vehicle.GetVehicleName()));
        Assert.Equal((false, skin.folderPath), (Directory.Exists(earlier), Installed.GetSelectedLocalCustomTexture(vehicle.GetVehicleName())));
        Assert.True(AssetSystemEntry.VerifyPackageName(Path.GetRelativePath(GamePaths.Mods, skin.folderPath), isWindows: true));
        Installed.ClearLocalCustomTexture(vehicle.GetVehicleName());
    }

    [Fact]
    public void What_is_no_skin_is_refused_and_the_old_one_stays()
    {
        VehicleInfo vehicle = GarageWork.Vehicle.VehicleInfo!;
        // Five installs of one pack: paint.png goes in, start.lua is refused by name, hull without
        // an extension goes in, paint.png replaces it, and three bytes that are no archive change
        // nothing. So paint.png alone has to be there at the end.
        Assert.True(Install(Pack(vehicle, "paint.png")).IsSuccess);
        Assert.Contains("start.lua", Install(Pack(vehicle, "start.lua")).Error);
        Assert.True(Install(Pack(vehicle, "hull")).IsSuccess);
        Assert.True(Install(Pack(vehicle, "paint.png")).IsSuccess);
        Assert.False(Install([1, 2, 3]).IsSuccess);
        Assert.Equal("paint.png", Path.GetFileName(Assert.Single(Directory.GetFiles(Assert.Single(Folders), "paint.*", SearchOption.AllDirectories))));
        // No downloaded archive or other file with that name may be left behind, at any depth.
        Assert.Empty(Directory.GetFiles(GamePaths.Mods, "*SkinCenter*", SearchOption.AllDirectories));
    }

    private SkinPackInstallResult Install(byte[] archive)
    {
        string id = "";
        WithServer(async services => id = (await services.GetRequiredService<FileStore>().AddAsync(null, "skin.modpack", new MemoryStream(archive))).Id);
        return _game.ResultOf(SkinCenterApi.DownloadAndInstallAsync(new SkinPackSummary { id = "one", modpackResourceId = id }, null, default));
    }

    /// <summary>
    /// Runs the work on the thread pool and blocks until it is done, so that its awaits never need
    /// the thread held here. Each call has its own scope, disposed when the work ends; an exception
    /// reaches the test unwrapped.
    /// </summary>
    private void WithServer(Func<IServiceProvider, Task> work) => Task.Run(async () =>
    {
        await using AsyncServiceScope scope = _home.Server.App.Services.CreateAsyncScope();
        await work(scope.ServiceProvider);
    }).GetAwaiter().GetResult();

    private string Write(byte[] archive)
    {
        string path = Path.Combine(_home.Server.Data, "red.zip");
        File.WriteAllBytes(path, archive);
        return path;
    }

    /// <summary>
    /// The texture's name stands both in the schema and in the archive, so a refusal depends on
    /// that name and not on a missing file.
    /// </summary>
    private static byte[] Pack(VehicleInfo vehicle, string texture)
    {
        var schema = new SkinSchema
        {
            skinGuid = "red",
            skinName = "Red",
            vehicleName = vehicle.GetVehicleName(),
            vehicleGuid = vehicle.GetLoadGUID(),
            textures = [new SkinTextureEntry { textureName = texture }]
        };
        var bytes = new MemoryStream();
        // The zip's directory is written when the archive is disposed, so the bytes are taken only
        // after this block. ToArray still works on the stream that is closed with it.
        using (var zip = new ZipArchive(bytes, ZipArchiveMode.Create))
        {
            Put(zip, "package.json", System.Text.Encoding.UTF8.GetBytes(WebJson.Write(new ModPackageInfo { guid = "skin.one", modName = "Red", modVersion = 1 })));
            Put(zip, "skin_schema.json", System.Text.Encoding.UTF8.GetBytes(WebJson.Write(schema)));
            Put(zip, texture, Convert.FromBase64String("iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4nGNoAAAAggCBd81ytgAAAABJRU5ErkJggg=="));
        }

        return bytes.ToArray();
    }

    /// <summary>
    /// Closes the entry before it returns, as a new archive can have only one entry open at a time.
    /// </summary>
    private static void Put(ZipArchive zip, string name, byte[] content)
    {
        using Stream entry = zip.CreateEntry(name).Open();
        entry.Write(content);
    }
}
