/*
 * Lists the registrars that connect file patterns to the managers of the game's content. Most
 * entries are a BundleAssetRegistrar with a pair of callbacks: one hands the loaded or cached
 * asset to a manager, the other takes the same object out when its package is removed. Maps and
 * vehicles use the named methods below, because they skip some assets or change them first.
 * AssetRegistryHub accepts such a sequence, sorts it by LoadOrder and finishes one registrar's
 * files before it starts the next in its initial scan.
 */
namespace Vantrel.Core.AssetSystem;

/// <summary>The registrars of content in packages, and the managers that receive it.</summary>
public static class CoreRegistrars
{
    /// <summary>
    /// Each read creates new registrars with empty records of what they added, so additions and
    /// removals must go through the same instances; the hub keeps its own array for this. Its sort
    /// is stable: LoadOrder decides first, and equal values keep the order of this list.
    /// ConfigRegistrar (-2) therefore runs before "*.diyassemble" (-1), which runs before
    /// "*.vehicleinfo" (0) although it is listed after it. Put a type that others need at a lower
    /// LoadOrder, or earlier among equals. Setting Options replaces the default immediate release
    /// of the bundle.
    /// </summary>
    public static IEnumerable<IAssetRegistrar> All =>
    [
        new ConfigRegistrar(),
        new RvlMapRegistrar(),
        new BundleAssetRegistrar<MapData>("*.mapdata", "MapsRes", AddMap, static map => MapDataManager.Instance.RemovePersistentMapData(map)),
        new BundleAssetRegistrar<VehicleInfo>("*.vehicleinfo", "VehicleRes", AddVehicle, RemoveVehicle),
        new BundleAssetRegistrar<VehicleInfo>("*.xvehicleinfo", "VehicleRes", AddVehicle, RemoveVehicle),
        new BundleAssetRegistrar<DIYDataBuildAssemble>("*.diyassemble", "DIYsRes", static (_, parts) => parts.buildMap.ForEach(DIYDataManager.Instance.AddData),
            static parts => parts.buildMap.ForEach(DIYDataManager.Instance.RemoveData)) { LoadOrder = -1 },
        new BundleAssetRegistrar<DIYMapDataBuildAssemble>("*.diymapassemble", "DIYMapsRes", static (_, items) => items.buildMap.ForEach(DIYMapDataManager.Instance.AddData),
            static items => items.buildMap.ForEach(DIYMapDataManager.Instance.RemoveData)) { LoadOrder = -1 },
        new UserVehiclePackageRegistrar(),
        new BinaryDIYVehicleInfoMetaRegistrar(),
        new BundleAssetRegistrar<TechTreeData>("*.techtree", "TechTreesRes", static (_, tree) => TechTreeManager.Instance.AddTechTree(tree), static tree => TechTreeManager.Instance.RemoveTechTree(tree)),
        new BundleAssetRegistrar<SoundBankConfig>("*.soundconfig", "SoundConfigsRes", static (_, config) => SoundBankManager.Instance.AddExternalSoundBank(config), static config => SoundBankManager.Instance.RemoveExternalSoundBank(config)),
        new BundleAssetRegistrar<BackgroundSoundData>("*.backgroundsound", "BackgroundSoundsRes",
            static (_, sound) => SoundBankManager.Instance.AddExternalBackgroundSound(sound), static sound => SoundBankManager.Instance.RemoveExternalBackgroundSound(sound)),
        new BundleAssetRegistrar<CamouflageData>("*.camo", "CamouflagesRes",
            static (context, camouflage) => CamouflageManager.Instance.AddExternalCamo(camouflage, context.File.Name),
            static camouflage => CamouflageManager.Instance.RemoveExternalCamo(camouflage)) { Options = Stays(seconds: 120) },
        new BundleAssetRegistrar<LuaCommonInstanceData>("*.luacommon", "LuaCommonsRes",
            static (context, common) => LuaScriptableModManager.Instance.TryMount(context.File.Name, common),
            static common => LuaScriptableModManager.Instance.Forget(common.GetLoadedBundleInfo())),
        new BundleAssetRegistrar<LuaGameModeInstanceData>("*.luagamemode", "LuaModesRes",
            static (context, mode) => LuaScriptableModManager.Instance.TryMount(context.File.Name, mode),
            static mode => LuaScriptableModManager.Instance.Forget(mode.GetLoadedBundleInfo())),
        new LuaEntryRegistrar(),
        new BundleAssetRegistrar<CustomShaderData>("*.csd", "CustomShaderDataRes", static (_, shader) => ShaderMaterialManager.Instance.AddCustomShaderData(shader),
            static shader => ShaderMaterialManager.Instance.RemoveCustomShaderData(shader)),
        new BundleAssetRegistrar<CrewData>("*.crew", "CrewRes", static (_, crew) => CrewManager.Instance.AddCrew(crew), static crew => CrewManager.Instance.RemoveCrew(crew)),
        new BundleAssetRegistrar<VrmCharacterData>("*.vcd", "CharacterData", static (_, person) => CharacterManager.Instance.AddCharacter(person), static person => CharacterManager.Instance.RemoveCharacter(person)) { LoadOrder = -1 },
        new BundleAssetRegistrar<AvatarCharacterData>("*.avd", "CharacterData", static (_, person) => CharacterManager.Instance.AddCharacter(person), static person => CharacterManager.Instance.RemoveCharacter(person)) { LoadOrder = -1 },
        new BundleAssetRegistrar<BaseCrewVoiceData>("*.crewvoice", "CrewVoicesRes",
            static (context, voice) => CrewVoiceManager.Instance.AddExternalVoiceData(voice, context.File.Name),
            static voice => CrewVoiceManager.Instance.RemoveExternalVoiceData(voice)) { Options = Stays(seconds: 300) },
        new BundleAssetRegistrar<VehicleDecalData>("*.decaldata", "VehicleDecalDataRes",
            static (_, decals) => VehicleDecalDataManager.Instance.AddDecal(decals), static decals => VehicleDecalDataManager.Instance.RemoveDecal(decals)),
        new BundleAssetRegistrar<UserSightData>("*.usersight", "UserSightsRes",
            static (_, sight) => UserSightDataManager.Instance.UserSightDataList.Add(sight), static sight => UserSightDataManager.Instance.UserSightDataList.Remove(sight)),
        new BundleAssetRegistrar<GunMarkData>("*.gunmarkdata", "GunMarkRes",
            static (_, mark) => GunMarkManager.Instance.AddExternalGunMark(mark), static mark => GunMarkManager.Instance.RemoveExternalGunMark(mark)) { Options = Stays(seconds: 60) },
        new BundleAssetRegistrar<VehicleInteriorData>("*.interiordata", "VehicleInteriorsRes",
            static (_, interior) => VehicleInteriorManager.Instance.AddInteriorData(interior), static interior => VehicleInteriorManager.Instance.RemoveInteriorData(interior)) { LoadOrder = -1 },
        new BundleAssetRegistrar<BulletIconData>("*.bulleticon", "BulletIconsRes", static (_, icons) => GameIconManager.Instance.AddBulletIconData(icons), static icons => GameIconManager.Instance.RemoveBulletIconData(icons)),
        new BundleAssetRegistrar<BuiltInVehicleQueueData>("*.vehiclequeue", "BuiltInVehicleQueue",
            static (_, queue) => BuiltInVehicleQueueManager.Instance.AddVehicleQueueData(queue), static queue => BuiltInVehicleQueueManager.Instance.RemoveVehicleQueueData(queue)),
        new BundleAssetRegistrar<PoolResource>("*.pooldata", "VFXsRes",
            (context, pack) => ExternalPoolResourceManager.Instance.AddExternalPoolResource(pack, context.File.Name),
            static pack => ExternalPoolResourceManager.Instance.RemoveExternalPoolResource(pack)) { Options = Stays(seconds: 60) },

        // These maps come last, since they are large and nothing depends on them.
        new UserMapPackageRegistrar()
    ];

    /// <summary>
    /// A map that is skipped here does not count as failed. BundleAssetRegistrar still records and
    /// caches it, and on removal of the package calls RemovePersistentMapData for it, so that
    /// method must accept maps that were not added. The pipeline types are compared as integers, so
    /// their numbers must agree, not their names.
    /// </summary>
    private static void AddMap(RegistrarContext context, MapData map)
    {
        // Skip maps whose scenes were made for another render pipeline.
        if ((int)map.GetRenderPiplineType() != (int)GameDataManager.GetCurRenderPiplineType)
            return;

        // Set these fields before the map is handed over, so that the manager receives it
        // complete. They are set on cached stubs too.
        map.buildInfo.isBuiltIn = false;
        // This is the file's name, such as "desert.mapdata", not its full path. The hub registers
        // only one of several bundles with the same name.
        map.SourceBundleName = context.File.Name;
        // The registrar holds on to the map until its package is removed, and without this the
        // mini-map data would stay referenced as long. The cache is written after this callback,
        // so it also receives the map without that data.
        map.miniMapData = null;
        // If this throws, BundleAssetRegistrar logs the error and reports the file as refused, and
        // the other files continue.
        MapDataManager.Instance.AddPersistentMapData(map);
    }

    /// <summary>
    /// Serves both vehicle patterns, each with its own registrar and queue. A soldier is passed
    /// over without a report, but is still recorded and cached like other assets.
    /// </summary>
    private static void AddVehicle(RegistrarContext context, VehicleInfo vehicle)
    {
        // Skip soldiers: the game creates them from crew members, not from files of their own.
        if (vehicle is not FPS.SoliderInfo)
            VehicleInfoManager.Instance.TryAddPersistentExtraVehicleInfo(vehicle);
    }

    /// <summary>
    /// Receives the same object that AddVehicle got, whether stub or loaded asset. That includes
    /// soldiers and vehicles whose registration threw, so the manager must accept ones it does not
    /// hold.
    /// </summary>
    private static void RemoveVehicle(VehicleInfo vehicle) => VehicleInfoManager.Instance.RemovePersistentExtraVehicleInfo(vehicle);

    /// <summary>Keeps a bundle loaded for some time after registration, for content that will probably be requested soon.</summary>
    private static LoadOptions Stays(int seconds) => new() { RetentionOverride = Retention.Idle, IdleSecOverride = seconds };
}
