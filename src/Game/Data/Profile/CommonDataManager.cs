namespace Vantrel.Core;

/// <summary>The player's profile: one record for the whole game. Call <see cref="SaveStorage"/> after changing it.</summary>
[LuaApi]
public sealed partial class CommonDataManager : IManager<CommonDataManager>
{
    private PlayerFile<CommonData> _file = null!;
    private bool _isSaveScheduled;

    [NotForLua]
    public static SettingCallback SettingCallbacks { get; private set; } = new();

    [NotForLua]
    public static string Storage => Path.Combine(GamePaths.Saves, "common.json");

    /// <summary>Asks for a save in the next frame. Any number of changes in one frame make one file.</summary>
    public void SaveStorage()
    {
        if (_isSaveScheduled)
            return;

        _isSaveScheduled = true;
        SaveNextFrame().Forget("Saving the profile");
    }

    /// <summary>Saves synchronously. If that fails, tells the player and returns false.</summary>
    [NotForLua]
    public bool SaveNow()
    {
        if (_file.SaveNow())
            return true;

        SceneHost.Current.Service<SaveLock>().ShowSaveFailure();
        return false;
    }

    /// <summary>Applies the player's settings to the game.</summary>
    public void ApplySettings()
    {
        GetBaseGraphic().ApplyGraphic();
        GetSoundSetting().ApplySound();
        GetControlSetting().ApplyControl();
        GetGameModeSetting().ApplyGameModeSetting();
        if (GameDataManager.isRPN)
            GetRPNGraphic().ApplyGraphic(GetBaseGraphic().graphicLevel);
    }

    /// <summary>Whether expensive graphics options are above the game's default.</summary>
    [NotForLua]
    public bool HasRichGraphics
    {
        get
        {
            // Check global illumination separately: the level does not include it.
            if (GetBaseGraphic().graphicLevel is not EGraphicLevel.custom and var level)
                return level > FirstLevel || GetRPNGraphic().GetGlobalIllumination.ToBool();

            RPNGraphicSetting lower = IOHelper.DeepCopyByJson(GetRPNGraphic());
            lower.CapAtPreset(FirstLevel);
            return RecordJson.Write(lower) != RecordJson.Write(GetRPNGraphic());
        }
    }

    private static EGraphicLevel FirstLevel => BaseGraphicSetting.FirstLevelFor(SceneHost.Current.Service<RenderPipeline>().Device.Limits.Renderer);

    /// <summary>Limits the graphics to the game's default level. On the custom level, lowers only the most expensive options.</summary>
    [NotForLua]
    public void LowerGraphics()
    {
        if (GetBaseGraphic().graphicLevel is not EGraphicLevel.custom and var level && level > FirstLevel)
            GetBaseGraphic().graphicLevel = FirstLevel;
        GetRPNGraphic().CapAtPreset(FirstLevel);
    }

    protected override void OnCreated()
    {
        base.OnCreated();
        SettingCallbacks = new SettingCallback();
        _file = new PlayerFile<CommonData>(Storage, static created => created.baseGraphicSetting_v2.graphicLevel = FirstLevel);
        Array.ForEach<object>([GetBaseGraphic(), GetRPNGraphic(), GetSoundSetting(), GetControlSetting(), GetGameModeSetting(), GetMiscSetting()], ValueRangeAttribute.Clamp);
        foreach (WorkshopSubscribeInfo info in Subscriptions)
            (info.installFolder, info.modPackFilePath) = (ResourceConsts.FindMoved(info.installFolder), ResourceConsts.FindMoved(info.modPackFilePath));
        foreach (CommonData.LocalCustomTexture skin in GetLocalCustomTextures())
            skin.folderName = ResourceConsts.FindMoved(skin.folderName);
    }

    /// <summary>Also saves changes for which no save was requested, and those of the last frame.</summary>
    protected override void OnApplicationWillQuit()
    {
        base.OnApplicationWillQuit();
        _file.SaveNow();
    }

    private async Task SaveNextFrame()
    {
        await Frame.Next(Object.Token);
        _isSaveScheduled = false;
        VtrEventManager.FastDispatchEvent<ProfileSavedEvent>();
        await _file.Save();
    }
}
