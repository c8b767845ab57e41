using GServerCrossPlatformGameImplSharedLibs.Message;

namespace Vantrel.Core;

// The player's choices for single vehicles, and his collections.
public sealed partial class CommonDataManager
{
    /// <summary>Whether lists show the vehicle first.</summary>
    internal bool IsPinned(VehicleInfo vehicle) => _file.Record.pinnedVehicles.Contains(vehicle.GetChoiceKey());

    [AsksPlayer("Vehicles")]
    public void TogglePinnedVehicles(string vehicleName)
    {
        if (!_file.Record.pinnedVehicles.Remove(vehicleName))
            _file.Record.pinnedVehicles.Add(vehicleName);
        SaveStorage();
    }

    /// <summary>Old profiles store the choices for a design under its name. They are converted once, when all vehicles are registered.</summary>
    internal void MigrateDesignSettings()
    {
        CommonData data = _file.Record;
        if (data.areDesignsKnownByGuid)
            return;

        data.areDesignsKnownByGuid = true;
        Dictionary<string, string> keys = VehicleInfoManager.Instance.ChoiceKeysOfDesigns();
        data.pinnedVehicles = data.pinnedVehicles.ConvertAll(KeyOf);
        data.bpVehicleList = data.bpVehicleList.ConvertAll(KeyOf);
        data.bpSaveInfoList.ForEach(one => one.banPickList = Array.ConvertAll(one.banPickList, KeyOf));
        data.ammunitionConfigures.ForEach(one => one.vehicleName = KeyOf(one.vehicleName));
        data.sightOverrideConfigures.ForEach(one => one.vehicleName = KeyOf(one.vehicleName));
        data.localCustomTextures.ForEach(one => one.vehicleName = KeyOf(one.vehicleName));
        AchievementManager.Instance.GetAllCamoData().ForEach(one => one.vehicleName = KeyOf(one.vehicleName));

        // Save both files, which must not disagree after a crash.
        SaveStorage();
        AchievementManager.Instance.SaveStorage();

        string KeyOf(string name) => keys.GetValueOrDefault(name, name);
    }

    /// <summary>An empty GUID restores the vehicle's own sight.</summary>
    [AsksPlayer("Sight")]
    public void SetSightOverride(string vehicleName, string sightGuid)
    {
        List<CommonData.SightOverrideConfigure> sights = _file.Record.sightOverrideConfigures;
        CommonData.SightOverrideConfigure? sight = sights.Find(s => s.vehicleName == vehicleName);
        if (string.IsNullOrEmpty(sightGuid))
        {
            if (sight is not null)
                sights.Remove(sight);
        }
        else
        {
            if (sight is null)
                sights.Add(sight = new CommonData.SightOverrideConfigure { vehicleName = vehicleName });
            sight.overrideSightGuid = sightGuid;
        }

        SaveStorage();
    }

    public string GetSightOverrideGuid(string vehicleName) =>
        _file.Record.sightOverrideConfigures.Find(s => s.vehicleName == vehicleName)?.overrideSightGuid ?? "";

    public CommonData.VehicleOverrideConfigure? GetVehicleOverride(string vehicleGuid) =>
        _file.Record.vehicleOverrideConfigures.Find(v => v.vehicleGuid == vehicleGuid);

    /// <summary>With all three switches off the vehicle is as its makers described it.</summary>
    [AsksPlayer("Vehicles")]
    public void SetVehicleOverride(string vehicleGuid, bool isRankOverride, int rank, bool isNationOverride, NationType nation, bool isEraOverride, int era)
    {
        List<CommonData.VehicleOverrideConfigure> all = _file.Record.vehicleOverrideConfigures;
        CommonData.VehicleOverrideConfigure? one = GetVehicleOverride(vehicleGuid);
        if (isRankOverride || isNationOverride || isEraOverride)
        {
            if (one is null)
                all.Add(one = new CommonData.VehicleOverrideConfigure { vehicleGuid = vehicleGuid });
            one.isRankOverride = isRankOverride;
            one.overrideRank = rank;
            one.isNationOverride = isNationOverride;
            one.overrideNation = nation;
            one.isEraOverride = isEraOverride;
            one.overrideEra = era;
        }
        else if (one is not null)
        {
            all.Remove(one);
        }

        SaveStorage();
    }

    /// <summary>If a script calls this, the player is asked first.</summary>
    public ClientUserVehicleQueue CreateVehicleCollection(string name)
    {
        var collection = new ClientUserVehicleQueue { queueName = MessageBounds.Clamp(name, MessageBounds.DISPLAY_NAME) };
        collection.EnsureGuid();
        PlayerConfirmation.Ask(LocalizationManager.Label(LocalizationManager.Get("NewCollection"), collection.queueName), () =>
        {
            _file.Record.vehicleCollections.Add(collection);
            SaveStorage();
        });
        return collection;
    }

    /// <summary>If a script calls this, the player is asked first.</summary>
    /// <param name="collection">The collection, or a copy of it.</param>
    public void RemoveVehicleCollection(ClientUserVehicleQueue collection)
    {
        // Ask with the name that the player knows, whatever name the script's copy has.
        if (GetVehicleCollections().Find(own => own == collection || (own.guid.Length > 0 && own.guid == collection.guid)) is not { } known)
            return;

        PlayerConfirmation.Ask(LocalizationManager.Format("ConfirmDeleteSave", known.queueName), () =>
        {
            GetVehicleCollections().Remove(known);
            SaveStorage();
        });
    }

    /// <summary>Call this after changing a collection's name or content.</summary>
    public void SaveVehicleCollections() => SaveStorage();
}
