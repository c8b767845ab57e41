/*
 * Builds the camera hierarchy that the units of a battle share, and holds lens presets for it.
 * CreateStructure nests root, CamRig, Camera and CameraTarget, puts the components on the Camera
 * object, and hands the transforms to GameCameraController, which from then on lends the camera to
 * one plugin at a time.
 */
namespace Vantrel.Core;

/// <summary>Makes the camera that all units of a battle share.</summary>
public static class GameCameraFactory
{
    public static readonly Color BackgroundColor = new(0.25f, 0.24080883f, 0.24080883f, 0.019607844f);
    /// <summary>
    /// Straight ahead on the camera's local Z axis. GameCameraController puts the target back at
    /// this offset whenever it restores the hierarchy.
    /// </summary>
    public static readonly Vector3 CameraTargetLocalPosition = new(0, 0, 1000);

    /// <summary>The layers of the battlefield and the vehicles on it.</summary>
    public const int ObserveCullingMask = 60884023;

    /// <summary>The layers of <see cref="ObserveCullingMask"/>, and others such as soldiers, debris and wheels.</summary>
    public const int BattleCullingMask = -341769161;

    public static readonly GameCameraLensSettings BattleLens = new(0.5f, 32.659672f, BattleCullingMask);
    /// <summary>
    /// The shift binds tighter than the OR, so this adds just the Fracture layer's bit to the mask.
    /// </summary>
    public static readonly GameCameraLensSettings FlightLens = new(0.5f, 60, ObserveCullingMask | 1 << SceneLayers.Fracture);
    public static readonly GameCameraLensSettings ObserveLens = new(0.1f, 60, ObserveCullingMask | 1 << SceneLayers.Fracture);

    public static GameCameraController CreateStructure()
    {
        SceneObject root = Scene.Create("GameCamera");
        SceneObject rig = Scene.Create("CamRig", root.Transform);
        SceneObject eye = Scene.Create("Camera", rig.Transform);
        eye.Tag = SceneTags.MainCamera;
        SceneObject target = Scene.Create("CameraTarget", eye.Transform);
        target.Transform.LocalPosition = CameraTargetLocalPosition;

        Camera camera = eye.Add<Camera>(static made =>
        {
            made.Clear = ClearMode.Sky;
            made.Background = BackgroundColor;
        });
        // A starting lens only: GameCameraPlugin.OnAttach applies the plugin's own over it.
        ObserveLens.Apply(camera);
        CameraPipelineBinder.Attach(camera);
        eye.Add<AudioListener>();
        eye.Add<CameraGraphicComponent>();
        eye.Add<RPNVolumeManager>();
        eye.Add<GameCameraComponent>();
        GameCameraController controller = eye.Add<GameCameraController>();
        // Must follow the adding of Camera, which Initialize fetches from this same object.
        controller.Initialize(root.Transform, rig.Transform, target.Transform);
        return controller;
    }
}
