/*
 * Provides the kinds of data for the tests that kill a process while it saves. Each saver writes a
 * number through the same calls that the game or server uses, and reads it back in a later process
 * over the same folder. Find returns that number, or throws if the data is damaged or mixes two
 * states. Most savers share a headless game through GameSaver; the one for uploads runs a whole
 * server instead.
 */
using System.Security.Cryptography;
using System.Text;
using Microsoft.AspNetCore.Builder;
using Microsoft.Extensions.DependencyInjection;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Core.OB;
using Vantrel.Core.Replay;
using Vantrel.Engine;
using Vantrel.Server;
using Vantrel.Tests.Assets;
using Vantrel.Tests.GameMode;

namespace Vantrel.Tests.Unplugged;

/// <summary>Data that a game or a server saves, with a number as its state.</summary>
internal abstract class Saver : IDisposable
{
    /// <summary>
    /// The keys also serve as the test cases, so a new entry is tested without further changes. The
    /// functions delay the start of a game or server until one saver is chosen.
    /// </summary>
    public static Dictionary<string, Func<string, Saver>> All { get; } = new()
    {
        ["profile"] = static _ => new ProfileSaver(),
        ["campaign"] = static _ => new CampaignSaver(),
        ["design"] = static _ => new DesignSaver(),
        ["map"] = static _ => new MapSaver(),
        ["package"] = static _ => new PackageSaver(),
        ["replay"] = static _ => new ReplaySaver(),
        ["upload"] = static home => new UploadSaver(home)
    };

    /// <summary>Reads the state that the last process has saved; 0 for none. Throws if the state is not consistent.</summary>
    public abstract int Find();

    /// <summary>
    /// Stores the number so that Find in a later process can return it.
    /// </summary>
    public abstract void Save(int state);

    public abstract void Dispose();

    /// <summary>Several parts of the saved data contain the number of the state, so that a mixture is detected.</summary>
    protected static int Same(params string[] parts) => parts.Distinct().Count() == 1 ? int.Parse(parts[0]) : throw new InvalidDataException(string.Join(" and ", parts));

    private abstract class GameSaver(HeadlessGame game) : Saver
    {
        protected HeadlessGame Game => game;

        /// <summary>
        /// Errors reported while the game started count as damage, so they are thrown before any
        /// state is read.
        /// </summary>
        public sealed override int Find() => game.Errors is [var error, ..] ? throw new InvalidDataException(error) : FindState();

        public override void Dispose() => game.Dispose();

        protected abstract int FindState();
    }

    private sealed class ProfileSaver() : GameSaver(HeadlessGame.Start(1, static () => Scene.Create("root").Add<CommonDataManager>()))
    {
        /// <summary>
        /// A single value cannot be mixed, so nothing is compared here; the default of 0 stands for
        /// no save.
        /// </summary>
        protected override int FindState() => CommonDataManager.Instance.GetPropertyValue("Unplugged", "state", 0);

        public override void Save(int state)
        {
            CommonDataManager.Instance.SetPropertyValue("Unplugged", "state", state);
            CommonDataManager.Instance.SaveStorage();
            // Runs the game on for a moment after the request to save, before the next state can
            // follow.
            Game.Run(0.02f);
        }
    }

    private sealed class CampaignSaver() : GameSaver(OwnHome.Start())
    {
        /// <summary>
        /// Fetched on each access from the first preset, so the values are read and changed in the
        /// data that gets saved.
        /// </summary>
        private static CampaignDocument Campaign => CommonDataManager.Instance.GetHistoricalPresets()[0].campaign;

        /// <summary>
        /// An id that is not a number belongs to a campaign that this saver has not yet saved,
        /// hence 0. Otherwise the id and the name of the last stage must agree.
        /// </summary>
        protected override int FindState() => int.TryParse(Campaign.campaignId, out _) ? Same(Campaign.campaignId, Campaign.stages[^1].data.displayName) : 0;

        public override void Save(int state)
        {
            Campaign.campaignId = Campaign.stages[^1].data.displayName = $"{state}";
            CommonDataManager.Instance.SaveStorage();
            Game.Run(0.02f);
        }
    }

    /// <summary>Saves the largest example design.</summary>
    private sealed class DesignSaver() : GameSaver(OwnHome.Start())
    {
        private const string Name = "Unplugged";

        /// <summary>
        /// Read once and then changed for each state; its number of parts is also the measure for
        /// what Find reads back.
        /// </summary>
        private readonly DIYUserDefined _design = DesignFile.Read(File.ReadAllBytes(Path.Combine(GamePaths.GameData, "examples/Smuggler.yaml")))!;

        protected override int FindState()
        {
            // No entry under this name means that no save has been completed yet.
            if (UserDIYDataManager.Instance.GetYamlVehicleInfo(Name) is not { } info)
                return 0;

            DIYUserDefined found = DesignFile.Read(File.ReadAllBytes(info.yamlFilePath))!;
            // The count reveals a shortened list. The last part carries the state too, so a new
            // beginning with an old end, such as 4 and 3, throws.
            return found.rules.Count == _design.rules.Count ? Same(found.guid, found.description, found.rules[^1].itemGuid) : throw new InvalidDataException("parts are missing");
        }

        public override void Save(int state)
        {
            (_design.definedName, _design.guid, _design.description, _design.rules[^1].itemGuid) = (Name, $"{state}", $"{state}", $"{state}");
            // A refused save must not pass as done, so the errors of the game are thrown.
            if (!Game.ResultOf(UserDIYDataManager.Instance.SetDIYUserDefined(_design, isCreateThumbnail: false, overwriteWithoutConfirm: true)))
                throw new InvalidOperationException(string.Join('\n', Game.Errors));
        }
    }

    private sealed class MapSaver() : GameSaver(OwnHome.Start())
    {
        private const string Name = "Unplugged";

        private readonly DIYMapUserDefined _map = Yaml.Read<DIYMapUserDefined>(File.ReadAllText(Path.Combine(GamePaths.GameData, "examples/maps/Gull Harbour.yaml")))!;

        /// <summary>
        /// A map with another number of rules counts as 0, like a missing one; the caller then
        /// notices it if the last state was 2 or more.
        /// </summary>
        protected override int FindState() => UserDIYMapDataManager.Instance.GetUserDefine(Name) is { } found && found.rules.Count == _map.rules.Count ? Same(found.guid, found.folders[^1].folderName) : 0;

        /// <summary>
        /// Puts the number into the guid and into the only folder, the two places that Find
        /// compares.
        /// </summary>
        public override void Save(int state)
        {
            (_map.definedName, _map.guid, _map.folders) = (Name, $"{state}", [new DIYMapFolder($"{state}")]);
            if (!UserDIYMapDataManager.Instance.TrySave(_map, out string? fault))
                throw new InvalidOperationException(fault);
        }
    }

    private sealed class PackageSaver() : GameSaver(OwnHome.Start())
    {
        /// <summary>
        /// A package that the game does not list gives 0. Otherwise its version must match the
        /// content of every text file in its folder, so files left from another version are
        /// noticed.
        /// </summary>
        protected override int FindState() => AssetSys.GetResolvedViews().FirstOrDefault(static package => package.Metadata.guid == "unplugged") is not { } package ? 0
            : Same([$"{package.Metadata.modVersion}", .. Directory.GetFiles(Path.Combine(GamePaths.Mods, "Universal_unplugged"), "*.txt").Select(File.ReadAllText)]);

        public override void Save(int state)
        {
            ModPackageInfo info = TestPackages.Info("unplugged");
            info.modVersion = state;
            // The archive is written outside the mods folder and moved in when complete, so that a
            // kill during writing leaves no partial archive among the installs.
            string ready = Path.Combine(GamePaths.User, "download"), archive = Path.Combine(GamePaths.Mods, ResourceConsts.INSTALLS_DIR, "Universal_unplugged.modpack");
            byte[] text = Encoding.UTF8.GetBytes($"{state}");
            // Thirty small files with the same number give the installation many moments at which
            // it can be interrupted.
            File.WriteAllBytes(ready, OwnHome.Zip([(ModPackageInfo.FileName, RecordJson.WriteBytes(info)), .. Enumerable.Range(0, 30).Select(i => ($"{i}.txt", text))]));
            Directory.CreateDirectory(Path.GetDirectoryName(archive)!);
            File.Move(ready, archive, overwrite: true);
            // The result is null when the installation failed.
            if (Game.ResultOf(AssetBundleManager.InstallPackageArchiveAsync(ResourceConsts.GetModDir(), new FileInfo(archive), "", "done")) is null)
                throw new InvalidOperationException(string.Join('\n', Game.Errors));
        }
    }

    /// <summary>Names each battle by its number, since only some replays are kept.</summary>
    private sealed class ReplaySaver() : GameSaver(OwnHome.Start())
    {
        /// <summary>
        /// Stays null until the first save, so that looking for the state needs no battle.
        /// </summary>
        private PlainMode? _mode;

        protected override int FindState()
        {
            List<FileInfo> files = ReplayRecordManager.GetReplayFiles();
            // One unreadable replay is enough to throw. Names that are not numbers count as 0, and
            // the added 0 keeps Max from failing on an empty list: \"3\", \"4\" and \"battle\"
            // give 4.
            return files.TrueForAll(static file => ReplayRecordManager.TryReadMetadata(file, out _))
                ? files.Select(static file => int.TryParse(Path.GetFileNameWithoutExtension(file.Name), out int state) ? state : 0).Append(0).Max()
                : throw new InvalidDataException("one of the replays cannot be played");
        }

        public override void Save(int state)
        {
            // Recording needs a running mode, which is entered once and then used for all further
            // battles.
            if (_mode is null)
            {
                CommonDataManager.Instance.GetMiscSetting().replay_v2 = EReplayOption.replay_quality;
                _mode = Game.Enter(new PlainMode(), MapDataManager.Instance.GetMapDataByGuid("proving-ground"));
                OBService.Toggle();
            }

            _mode.BeginBattleRecording();
            Game.RunRecorded(0.5f);
            _mode.EndBattleRecording();
            // Relies on the list beginning with the replay just recorded, and renames it to the
            // number of the state.
            ReplayRecordManager.GetReplayFiles()[0].MoveTo(Path.Combine(ReplayRecordManager.ReplayFolder, $"{state}{ReplayFileFormat.Extension}"));
        }
    }

    /// <summary>
    /// A server on which a package is published in one version after the other. This saver may not wait for its own asynchronous code: the method
    /// that runs here blocks all other threads from this assembly.
    /// </summary>
    private sealed class UploadSaver : Saver
    {
        private readonly string _home;
        private readonly WebApplication _server;

        public UploadSaver(string home)
        {
            _home = home;
            // The data lies in the given folder, so the next process finds it. Port 0 lets the
            // system choose free ports, which avoids clashes with other servers.
            _server = ServerHost.CreateAsync(["--Data", home, "--Lobby:Port", "0", "--Battle:Port", "0", "--Workshop:Port", "0", "--urls", "http://127.0.0.1:0", "--Logging:LogLevel:Default", "Error"]).GetAwaiter().GetResult();
            _server.StartAsync().GetAwaiter().GetResult();
        }

        public override int Find()
        {
            using IServiceScope scope = _server.Services.CreateScope();
            var db = scope.ServiceProvider.GetRequiredService<ServerDb>();
            int newest = 0;
            // The list is loaded completely before the loop, because the loop sends further
            // queries through the same context.
            foreach (PackageBuild build in db.Set<PackageBuild>().Where(static build => build.Guid == "unplugged").ToList())
            {
                StoredFile file = db.Set<StoredFile>().Single(file => file.Id == build.FileId);
                // Compares the length of the stored file with the size in the database, so a build
                // that was recorded without its complete file is noticed.
                if (new FileInfo(scope.ServiceProvider.GetRequiredService<FileStore>().PathOf(file)).Length != build.Size)
                    throw new InvalidDataException($"version {build.Version} is not whole");
                newest = Math.Max(newest, build.Version);
            }

            // Stays 0 if no version has been published.
            return newest;
        }

        public override void Save(int state)
        {
            using IServiceScope scope = _server.Services.CreateScope();
            ModPackageInfo info = TestPackages.Info("unplugged");
            (info.modVersion, info.buildTarget) = (state, "Universal");
            string archive = Path.Combine(_home, "upload");
            // Random bytes cannot be compressed, so the archive keeps its 3 << 20 = 3,145,728
            // bytes of noise and takes a while to store.
            File.WriteAllBytes(archive, OwnHome.Zip((ModPackageInfo.FileName, RecordJson.WriteBytes(info)), ("noise.bin", RandomNumberGenerator.GetBytes(3 << 20))));
            scope.ServiceProvider.GetRequiredService<Publisher>().PublishAsync(null, archive, "Universal_unplugged.modpack", new PublishForm()).GetAwaiter().GetResult();
        }

        /// <summary>
        /// Blocks until the server has shut down, for the reason given above the class.
        /// </summary>
        public override void Dispose() => _server.DisposeAsync().AsTask().GetAwaiter().GetResult();
    }
}
