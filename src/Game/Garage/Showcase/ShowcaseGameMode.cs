/*
 * Runs a stage where one commander's model stands on a turntable in front of a fixed camera.
 * OnStartNode starts AsyncInit, which loads the scene and cameras, creates the turntable root and
 * then calls RefreshCharacter. Later changes of crewData call RefreshCharacter too, which clears
 * the old model and loads the new one under a cancellation token. Each await can outlast the mode
 * or the chosen commander, so the code checks IsRunning or the token afterwards. SetDrag turns the
 * root, and OnFrameUpdated ticks the swing and places the camera.
 */
namespace Vantrel.Core.GameMode;

/// <summary>Shows a commander on a turntable on an empty stage.</summary>
public sealed class ShowcaseGameMode : BaseGameMode
{
    private const string Stage = "Empty-Scene", CameraGroup = "showcasecameragroup.prefab";
    private const float DegreesPerPixel = 0.25f, CameraDistance = 2.5f;

    /// <summary>Height of the chest for models without a chest bone, in metres.</summary>
    private const float DefaultChestHeight = 1.1f;

    /// <summary>
    /// Gives each load its token. TryClearCharacter ends it, so a load that is still under way does
    /// not outlive the commander it was for.
    /// </summary>
    private readonly Lifetime _showing = new();
    private Transform? _avatarRoot, _camera;
    private CharacterMonoComponent? _character;
    private ShowcaseCharacterAnimationController? _controller;
    /// <summary>
    /// Sum of all drags, kept when the commander changes. It is not wrapped at 360.
    /// </summary>
    private float _degree;

    /// <summary>The displayed commander. May change while the mode runs.</summary>
    public PropValue<CrewData?> crewData { get; } = new();

    private bool IsRunning => GameModeManager.Instance.GetGameMode() == this;

    /// <summary>The commander's model. Null if there is none, or if the player has switched models off.</summary>
    public static BaseCharacterData? CharacterOf(CrewData? crew) =>
        crew is not null && crew.TryGetVrmCharacterGuid(out string guid) && CharacterManager.Instance.TryGetCharacter(guid, out BaseCharacterData? data) ? data : null;

    public override bool IsOfflineMode() => true;
    public override bool HasBattleReward() => false;
    public override bool CanShowTeam() => false;
    public override bool IsEnableMinimap() => false;

    /// <param name="deltaX">Movement to the right in pixels.</param>
    public void SetDrag(float deltaX)
    {
        // A drag of 400 pixels adds 100 degrees, and the root then stands at a yaw of -100.
        _degree += deltaX * DegreesPerPixel;
        _avatarRoot?.Rotation = Turn.Euler(0, -_degree, 0);
    }

    public override void OnStartNode()
    {
        base.OnStartNode();
        AsyncInit().Forget("Putting up the showcase");
        Listen(crewData, (_, _) => RefreshCharacter().Forget("Showing a commander"));
    }

    public override void OnFrameUpdated()
    {
        if (_character is null)
            return;

        _controller?.OnTick();
        Vector3 chest = _character.GetHumanoidBone(HumanBone.Chest)?.Position ?? _character.Transform.Position + Vector3.UnitY * DefaultChestHeight;
        // The camera exists whenever a character does: AsyncInit sets it before _avatarRoot, and
        // without _avatarRoot nothing is loaded. It stands 2.5 in front of the chest on +Z and
        // looks back along -Z, so it follows the chest but not the turntable.
        _camera!.SetPose(chest + Vector3.UnitZ * CameraDistance, Turn.Look(-Vector3.UnitZ));
    }

    public override void OnExitMode()
    {
        base.OnExitMode();
        TryClearCharacter();
        // A cancelled load leaves the loading mask alone, so it is taken down here.
        VtrEventManager.FastDispatchEvent<GameMainCommonHideLoadingEvent>();
        UIManager.Instance.RemoveUI(UIEnum.CHARACTER_SHOW_CASE_UI);
    }

    private async Task AsyncInit()
    {
        bool isLoaded = await AssetBundleManager.AsyncLoadScene(MapDataManager.Instance.GetMapData(Stage));
        SceneObject? cameras = isLoaded && IsRunning ? await SimpleResourceManager.Instance.InstantiateSceneScopedAsync(CameraGroup, Vector3.Zero, Quaternion.Identity) : null;
        // The player may have left during either await. Then the mode ends quietly, without the
        // error message below.
        if (!IsRunning)
            return;

        if (cameras is null)
        {
            GameDialog.Tell(LocalizationManager.Get("MapLoadFailed"));
            GameModeManager.Instance.ExitGameMode();
            return;
        }

        _camera = cameras.Transform.Find("MainCamera");
        _avatarRoot = Scene.Create("AvatarRoot").Transform;
        UIManager.Instance.ShowUI(UIEnum.CHARACTER_SHOW_CASE_UI);
        // Changes of crewData before this point were ignored because there was no root, so the
        // current value is read now.
        await RefreshCharacter();
    }

    private async Task RefreshCharacter()
    {
        BaseCharacterData? wanted = CharacterOf(crewData.Get());
        // The same model is not loaded twice. A null choice goes on, so that the old model is
        // removed and the stage stays empty.
        if (_avatarRoot is null || wanted is not null && wanted == _character?.characterData)
            return;

        TryClearCharacter();
        CancellationToken token = _showing.Begin();
        VtrEventManager.DispatchEvent(new GameMainCommonShowLoadingEvent { CommonInfo = LocalizationManager.Get("LoadingCharacter") });
        try
        {
            if (wanted is not null)
                await AsyncShowCharacter(wanted, token);
        }
        finally
        {
            // If this load was cancelled, the loading mask may belong to a newer one.
            if (!token.IsCancellationRequested)
                VtrEventManager.FastDispatchEvent<GameMainCommonHideLoadingEvent>();
        }
    }

    private async Task AsyncShowCharacter(BaseCharacterData data, CancellationToken token)
    {
        if (await CharacterManager.Instance.AsyncLoadCharacter(data, token, _avatarRoot, enableSpringBone: true) is not { } character)
            return;

        _character = character;
        // A new model takes over the angle to which the turntable has already been dragged.
        character.Transform.SetPose(Vector3.Zero, _avatarRoot!.Rotation);
        _controller = new ShowcaseCharacterAnimationController(_avatarRoot);
        await character.AsyncRegisterController(_controller);
    }

    private void TryClearCharacter()
    {
        _showing.End();
        CharacterManager.Instance.RecycleCharacter(_character);
        (_character, _controller) = (null, null);
    }
}
