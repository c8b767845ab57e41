/*
 * Turns the preset choices of a record into prototypes and pools, from which wheels and mounts are
 * later taken. Initialize compares a hash of the choices with that of the loaded models and, if
 * they differ, runs LoadModels, which disposes of the old pools, builds new ones by wheel type and
 * then loads the links of both belts. The object can be removed from the scene while a load is
 * waiting, so _isDestroyed is checked after awaits. LoadModel then returns null, and LoadWheel and
 * LoadMount return false, which ends the work.
 */
namespace Vantrel.Core.Data;

/// <summary>Loads the selected models, unless they are loaded already.</summary>
public sealed partial class DIYProceduralTrackReference
{
    private bool _isInitializing;
    private bool _isDestroyed;
    /// <summary>
    /// -1 means that no complete set of models is loaded. GetWheelHash returns 0 or more, so -1
    /// matches no selection and leads to a load.
    /// </summary>
    private long _wheelHash = -1;

    /// <summary>A number for the selected models, by which a changed selection is noticed.</summary>
    public static long GetWheelHash(DIYUserCustomizeProceduralTrackProperty record)
    {
        const int MaxPresets = 64;
        long hash = 0;
        foreach (IntClampToggleableProperty choice in (ReadOnlySpan<IntClampToggleableProperty>)
        [
            record.tirePresetIndex, record.trackPresetIndex, record.roadWheelPresetIndex, record.roadWheelMountPresetIndex, record.supportWheelPresetIndex,
            record.supportWheelMountPresetIndex, record.sprocketWheelPresetIndex, record.sprocketWheelMountPresetIndex, record.idlerWheelPresetIndex,
            record.idlerWheelMountPresetIndex
        ])
        {
            // Each choice becomes one digit in base 64, and the clamp keeps it from spilling into
            // its neighbour. A tyre index of 2 and a track index of 1 give 2 * 64 + 1 = 129 after
            // two steps. Ten digits of 6 bits take 60 bits, so the result fits a long and is not
            // negative; an eleventh choice would no longer fit.
            hash = hash * MaxPresets + Math.Clamp(choice.GetValue(), 0, MaxPresets - 1);
        }

        return hash;
    }

    /// <summary>Loads the models. During concurrent calls, the first one loads and the others wait.</summary>
    public async Task Initialize(DIYProceduralTrackData trackData, DIYUserCustomizeProceduralTrackProperty record)
    {
        // A loop, because another waiting caller may have started a load before this one resumes.
        // No await stands between leaving the loop and setting the flag.
        while (_isInitializing)
            await Frame.Next();
        if (_isDestroyed || _wheelHash == GetWheelHash(record))
            return;

        _isInitializing = true;
        try
        {
            // Mark the old models as invalid until all new ones are loaded.
            _wheelHash = -1;
            await LoadModels(trackData, record);
            if (!_isDestroyed)
                _wheelHash = GetWheelHash(record);
        }
        finally
        {
            // Runs after an exception too, or later callers would wait forever. The hash is then
            // still -1, so the next call loads again.
            _isInitializing = false;
        }
    }

    /// <summary>Fills the list with one link for each model.</summary>
    public async Task LoadTracks(List<AssetProp> assetProps, List<SceneObject> trackMeshes)
    {
        trackMeshes.ForEach(static link => link.Destroy());
        trackMeshes.Clear();
        foreach (AssetProp link in assetProps)
        {
            SceneObject holder = Scene.Create("ProceduralTrackRoot", VehicleDynamics);
            holder.Active = false;
            // The holder is listed before its model is loaded, so that the next call can destroy
            // it even if this load fails.
            trackMeshes.Add(holder);
            if (await LoadModel(link, holder.Transform, isSmoothness: false) is null)
                return;
        }
    }

    private async Task LoadModels(DIYProceduralTrackData trackData, DIYUserCustomizeProceduralTrackProperty record)
    {
        _vehicleTrackData ??= trackData.tankControllerParameter.TrackData?.Copy() ?? new DIYVehicleTrackData();
        // Objects in use go back before their pools are disposed of. The maps must be empty
        // afterwards, since LoadWheel and LoadMount use Add, which throws on an existing key.
        ClearTrack();
        foreach (Dictionary<EWheelType, ObjectPoolComponent> pools in (ReadOnlySpan<Dictionary<EWheelType, ObjectPoolComponent>>)[_wheelTypeWheelObjectPoolMap, _wheelTypeMountObjectPoolMap])
        {
            foreach (ObjectPoolComponent pool in pools.Values)
                pool.Dispose(withPrototype: true);
            pools.Clear();
        }

        foreach (EWheelType type in Enum.GetValues<EWheelType>())
        {
            // A missing wheel preset is logged and loading goes on with the mount. A missing mount
            // preset is skipped silently, as tyres have none.
            if (!TryGetWheelPreset(trackData, type, GetWheelIndex(record, type), out ProceduralWheelPreset? wheel))
                GameLog.Error(LogModule.DIY, $"Failed to load wheel preset for {type}");
            else if (!await LoadWheel(type, wheel))
                return;

            if (TryGetWheelMountPreset(trackData, type, GetMountIndex(record, type), out ProceduralWheelMountPreset? mount) && !await LoadMount(type, mount))
                return;
        }

        _trackNodePool ??= new ObjectPoolComponent(Scene.Create("TrackNode", Transform));
        if (GetTrackPreset(trackData, record) is not { } track)
            return;
        await LoadTracks(track.LeftTrackMeshes, _leftTrackMeshes);
        if (!_isDestroyed)
            await LoadTracks(track.RightTrackMeshes, _rightTrackMeshes);
    }

    private async Task<bool> LoadWheel(EWheelType type, ProceduralWheelPreset preset)
    {
        SceneObject root = Scene.Create($"WheelRoot_{type}", VehicleDynamics);
        if (await LoadModel(preset.VisualModel, root.Transform, isSmoothness: true) is not { } model)
            return false;

        root.Add<DIYProceduralWheelComponent>().Init(model);
        _wheelTypeWheelObjectPoolMap.Add(type, new ObjectPoolComponent(root));
        return true;
    }

    private async Task<bool> LoadMount(EWheelType type, ProceduralWheelMountPreset preset)
    {
        SceneObject root = Scene.Create($"MountRoot_{type}", VehicleDynamics);
        if (await LoadModel(preset.VisualModel, root.Transform, isSmoothness: true) is not { } model)
            return false;

        if (KindOf(type) == EWheelType.LeftRoadWheel && model.Get<DIYProceduralRoadWheelMountComponent>() is { } arm)
        {
            // Has to follow LoadModel, which sets the local position to zero.
            model.Transform.LocalPosition = arm.localOffset;
            arm.armTransform?.Object.Add<TrackIK>(ik => (ik.useTransformWrapper, ik.standardUCS) = (false, CenterOfGravity?.Transform));
        }

        _wheelTypeMountObjectPoolMap.Add(type, new ObjectPoolComponent(root));
        return true;
    }

    /// <summary>Loads a model. Null if the running gear was removed meanwhile.</summary>
    private async Task<SceneObject?> LoadModel(AssetProp asset, Transform parent, bool isSmoothness)
    {
        string address = $"{DIYProceduralTrackData.GetLoadBundleName(asset)}.{DIYProceduralTrackData.TrackABExtension}";
        SceneObject template = await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<SceneObject>(address)
            ?? throw new InvalidOperationException($"the running gear has no model '{address}'. Is a package missing?");
        if (_isDestroyed)
            return null;

        SceneObject model = Scene.Instantiate(template, parent: parent);
        model.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        // Inactive children are included, because the holders of links are inactive while their
        // models load.
        await BaseInitSystem.ApplySRPMat(model.Collect<CoreRPMatComponent>(inactive: true), model.Collect<MeshRenderer>(inactive: true), isSmoothness, ownedMaterials);
        return _isDestroyed ? null : model;
    }
}
