namespace Vantrel.Core;

public sealed partial class GameControl
{
    /// <summary>
    /// Settings identify an action by its GUID, and a binding by its index, where a composite and
    /// each of its parts count as one. Never change GUIDs or the order of bindings.
    /// </summary>
    private const string Description = """
        set GameControl
        scheme Keyboard: <Keyboard>, <Mouse>
        scheme GamePad: <Gamepad>

        map Aviation 4400db23-04dd-4ff6-bbcc-0577817b8c5c
        Throttle 7635924f-6a04-4b65-aa95-a06232db55f3 Button
            Keyboard: axis "Keyboard" (negative <Keyboard>/ctrl, positive <Keyboard>/shift)
            Keyboard: axis "Keyboard" (negative <Keyboard>/minus, positive <Keyboard>/equals)
            GamePad: axis "Gamepad" (positive <Gamepad>/leftStick/up, negative <Gamepad>/leftStick/down)
            Keyboard: <Mouse>/scroll/y scale(0.05)
        CameraMove 692c4175-f480-4259-9882-2cd6c80c391c Button invertY
            Keyboard: <Mouse>/delta scale(5, 5)
            GamePad: vector "2D Vector" (up <Gamepad>/rightStick/up, down <Gamepad>/rightStick/down, left <Gamepad>/rightStick/left, right <Gamepad>/rightStick/right) scale(60, 60)
        Roll 33c8b64e-e10e-4785-a02f-bb5daf5a636c Button Button check
            Keyboard: axis "Keyboard" (negative <Keyboard>/a, positive <Keyboard>/d)
            GamePad: axis "1D Axis" (negative <Gamepad>/leftStick/left, positive <Gamepad>/leftStick/right)
            : axis "1D Axis" ()
        Pitch ddbce027-eca2-4b82-9fb9-0a7371d3632e Button check
            Keyboard: axis "Keyboard" (negative <Keyboard>/s, positive <Keyboard>/w)
            : axis "1D Axis" ()
        Yaw 78045dee-d76b-43d9-a2a8-b7cad526d3d1 Button check
            Keyboard: axis "Keyboard" (negative <Keyboard>/q, positive <Keyboard>/e)
            GamePad: axis "1D Axis" (negative <Gamepad>/dpad/left, positive <Gamepad>/dpad/right)
        GearWheel 240ea590-c93c-44a7-ba8e-4225b4d84ae9 Button
            Keyboard: <Keyboard>/g
            GamePad: <Gamepad>/leftStickPress
        GearWheelBrake 61a73780-3f60-4e28-aeeb-6992a5cc155e Button
            Keyboard: <Keyboard>/b
            GamePad: <Gamepad>/dpad/down
        MainFire cedaa616-fbc3-4844-a700-14a8f9c937d4 Button
            Keyboard: <Mouse>/leftButton
            GamePad: <Gamepad>/rightShoulder
        BombFire 26079ae3-0803-4245-8dfb-d78c784483df Button
            Keyboard: <Keyboard>/space
            GamePad: <Gamepad>/buttonEast
        RocketFire 1f7cdc53-8fd1-4407-aa49-04ac1bb905de Button
            Keyboard: <Keyboard>/r
            GamePad: <Gamepad>/buttonWest
        CameraRestore a03b1de3-0f15-4e7c-8ca7-bbc9f45fdfe2 Button
            Keyboard: <Mouse>/middleButton
            GamePad: <Gamepad>/rightStickPress
        Ignition c006f227-9b80-4b55-bd9c-1396d98d976d Button
            GamePad: <Gamepad>/rightStickPress
            Keyboard: <Keyboard>/i
        Flap 8a81a3ce-3d04-4552-a5e7-42a2451475c6 Button
            Keyboard: <Keyboard>/f
            GamePad: <Gamepad>/dpad/down
        LockDirection f634d80c-c418-427c-829e-3b483d8b330c Button
            Keyboard: <Keyboard>/c
            : <Gamepad>/rightShoulder
        Zoom 3d513f14-51aa-4430-9976-f390952ce185 Button
            Keyboard: <Keyboard>/z
            GamePad: <Gamepad>/leftTrigger pressRelease
        Hover df5e2233-0d1f-4bf5-9ba2-c7b1495ddb17 Button
            Keyboard: <Keyboard>/h
            GamePad: <Gamepad>/dpad/up
        FreeOrbit fe266193-cf11-46ff-9a04-34a60f29fe83 Button
            Keyboard: <Keyboard>/p
        ThermalVision 16d2b5b9-380a-413d-af00-4933ef3eb969 Button Button
            Keyboard: none
            GamePad: none
        FireTarget 206391e7-f97a-49d5-b19f-4d49a219a827 Button Button
            Keyboard: <Keyboard>/x
            GamePad: <Gamepad>/buttonSouth
        XRay 56cebe37-3a56-46ff-a8ad-fded92ebf23c Button
            Keyboard: <Keyboard>/o
            GamePad: <Gamepad>/leftShoulder pressRelease

        map Ground ee7d847f-2fc5-43a0-b38c-e4c3c9cf7733
        Move b85fcb4f-d08e-4727-bbe1-324f9b426507 Button check
            Keyboard: vector "2D Vector" (up <Keyboard>/w, down <Keyboard>/s, left <Keyboard>/a, right <Keyboard>/d)
            GamePad: vector "2D Vector" (up <Gamepad>/leftStick/up, down <Gamepad>/leftStick/down, left <Gamepad>/leftStick/left, right <Gamepad>/leftStick/right)
        MainGunFire 90b46926-fe28-405b-a0ec-d6479f0cfa25 Button
            Keyboard: <Mouse>/leftButton
            GamePad: <Gamepad>/rightTrigger
        MachineGun a72157c5-117a-4118-85b7-8cf833bdc49e Button
            Keyboard: <Keyboard>/q
            GamePad: none
        Gear b8f6e06d-f34b-4e4f-b745-df9f3d48d23c Button
            Keyboard: axis "1D Axis" (negative <Keyboard>/f, positive <Keyboard>/r)
        ToggleFireCross d34fc31f-4317-494b-ab85-9b262d9af949 Button
            Keyboard: <Keyboard>/e
            Keyboard: <Keyboard>/leftShift
            GamePad: <Gamepad>/leftTrigger pressRelease(0.1)
        CameraMove edeb8091-a907-4d3d-8a3e-037d6f475248 Button
            Keyboard: <Mouse>/delta
            GamePad: vector "2D Vector" (up <Gamepad>/rightStick/up, down <Gamepad>/rightStick/down, left <Gamepad>/rightStick/left, right <Gamepad>/rightStick/right) scale(12, 12)
        GunElevation 9ac33e1e-7e37-4e63-b007-0a100d55dde8 Button
            Keyboard: axis "1D Axis" (negative <Keyboard>/u, positive <Keyboard>/y)
            GamePad: axis "1D Axis" (negative none, positive none)
        GunElevationReset c0766932-bfe6-4602-a200-8ccdbeb5e729 Button
            Keyboard: <Keyboard>/i
            GamePad: <Gamepad>/dpad/left
        ReloadMaga 533203c0-715e-4fcd-b5f6-135916c3be4a Button
            Keyboard: <Keyboard>/c
            GamePad: <Gamepad>/buttonWest
        Zoom cdb31ae1-ea96-44ba-b43e-2637bb13a312 Button
            Keyboard: <Mouse>/scroll/y
            Keyboard: axis "1D Axis" (negative none, positive none)
        LockTargetWithAssistance b3e374ec-2baf-43f5-ac44-b1037a34dfff Button
            GamePad: <Gamepad>/buttonSouth
            : <Keyboard>/b
        XRay 653ab246-01af-4d7f-808d-3a67e2f74747 Button
            Keyboard: <Keyboard>/i
            GamePad: <Gamepad>/leftShoulder pressRelease
        RepairKit f0d92e40-18c3-4a45-837f-874a654c4501 Button Button
            Keyboard: <Keyboard>/f1
            GamePad: <Gamepad>/buttonNorth
        MedKit a615e947-676c-416e-a8c3-7b9a7f86c37a Button Button
            Keyboard: <Keyboard>/f2
            GamePad: <Gamepad>/buttonEast
        MainFireToggle 86814a36-76f8-4df1-b9d3-7270115adf46 Button Button
            Keyboard: <Keyboard>/t
            GamePad: <Gamepad>/leftStickPress
        LockTurret 77a7e72c-633a-4259-bb1b-a00351714df4 Button
            Keyboard: <Mouse>/rightButton
            GamePad: <Gamepad>/rightShoulder pressRelease(0.1)
        AbandonVehicle 3caf38e8-d246-483e-9a75-258df01cdbf1 Button Button
            Keyboard: <Keyboard>/j
            GamePad: none
        FireTarget efbb6126-43aa-446a-b793-35657c5ccf8f Button
            Keyboard: <Keyboard>/x
            GamePad: none
        AutoChangeFireAngle ae62fe11-24a7-482d-88ea-cb1c7d04f41d Button Button
            Keyboard: <Keyboard>/g
            GamePad: none
        NextAmmo 89bdf26b-eff9-4e1a-9dbe-bed0d86feb72 Button Button
            GamePad: <Gamepad>/buttonWest
        NextZoom a662a269-eb48-4b50-8374-294917737ec8 Button Button
            GamePad: <Gamepad>/rightStickPress
        HandBrake 693899bb-4aa6-4408-a248-e00dc464b411 Button Button
            Keyboard: <Keyboard>/space
            GamePad: none
        Nitrogen eba52882-af31-4838-8555-af86f65e2602 Button
            Keyboard: <Keyboard>/leftCtrl
            GamePad: none
        ThermalVision e17bccde-084b-4edb-ade0-bf8ee2e44545 Button Button
            Keyboard: <Keyboard>/z
            GamePad: none
        ToggleCamera 16ba551c-b577-4876-a594-35e5df1a16e7 Button Button
            Keyboard: <Keyboard>/v
            GamePad: none
        Hydraulic bca502a0-4972-46c0-9795-e90afbd9d1d6 Button Button
            Keyboard: <Keyboard>/c
            GamePad: none
        GodEye 68a31f67-7ead-4951-bc42-26ec07c81636 Button Button
            Keyboard: <Keyboard>/h
            GamePad: none
        ToggleCameraZoomType 2ac3bab3-d390-4ee9-bed4-13802ffbffd6 Button Button
            Keyboard: <Mouse>/middleButton
            GamePad: none
        Smoke fc451f83-bef1-493e-badf-dc4826cdbd33 Button Button
            Keyboard: <Keyboard>/k
            GamePad: none
        FireExtinguisher e5b6fc4b-946e-4e0a-95eb-cd7810581587 Button Button
            Keyboard: <Keyboard>/p
            GamePad: none
        HydraulicMove 2718df40-1871-49bb-aa30-0f2bdbf7c08e Button Button
            Keyboard: axis "1D Axis" (negative <Keyboard>/minus, positive <Keyboard>/equals)
        FollowBullet 8d547449-bf22-410f-9dc7-9a328fd01cc2 Button Button
            Keyboard: <Keyboard>/comma
            GamePad: none
        Action d85616b0-d4e7-42c7-932f-bc9ae7c123c8 Button
            Keyboard: <Keyboard>/leftCtrl
            GamePad: none
        ReleaseMainSkill cf129f15-c1fa-4926-8559-727bd0711886 Button
            Keyboard: <Keyboard>/n
            GamePad: none
        ToggleBeam ad9e4364-b895-460c-b2df-fda3e93094ac Button
            : <Keyboard>/l
            GamePad: none
        ToggleLeftBlinker 9c76fc9a-4731-45b3-a33f-24ce80f09c0b Button
            : <Keyboard>/leftBracket
            GamePad: none
        ToggleRightBlinker 370f395b-4d15-4e01-8439-0c70d04cff14 Button
            : <Keyboard>/rightBracket
            GamePad: none

        map Army 03f421df-4dec-480d-b00a-9a0dccd6ac93
        WeaponFire eb47ea29-8f57-4262-9154-78761121f9ec Button
            Keyboard: <Mouse>/leftButton
            GamePad: <Gamepad>/rightTrigger
        WeaponAim 20be88d9-bcb9-4f46-8ff1-b762fc19c3d9 Button
            Keyboard: <Mouse>/rightButton
            GamePad: <Gamepad>/leftTrigger
        FPCameraMove 00bd1233-2da6-4236-ba58-029b9adbb8fb Value Vector2 check
            : <Mouse>/delta scale(0.1, 0.1)
            GamePad: vector "2D Vector" (up <Gamepad>/rightStick/up, down <Gamepad>/rightStick/down, left <Gamepad>/rightStick/left, right <Gamepad>/rightStick/right) scale(2.5, 2)
        Move e151d9a1-0099-4300-9bbb-01ccf8ab307c Value Vector2 check
            Keyboard: vector "2D Vector" (up <Keyboard>/w, down <Keyboard>/s, left <Keyboard>/a, right <Keyboard>/d)
            GamePad: vector "2D Vector" (up <Gamepad>/leftStick/up, down <Gamepad>/leftStick/down, left <Gamepad>/leftStick/left, right <Gamepad>/leftStick/right)
        Jump 86ea60a0-3318-44a8-9d5f-57c3f9cabeb8 Button
            Keyboard: <Keyboard>/space
            GamePad: <Gamepad>/buttonSouth
        Reload b227271e-c73b-496b-a08b-8507639efd8c Button
            Keyboard: <Keyboard>/r
            GamePad: <Gamepad>/buttonWest
        SwitchWeapon 04feebfc-be8c-4f0c-b6a8-0dbf51d88e06 Value Axis check
            Keyboard: <Mouse>/scroll/y
            GamePad: <Gamepad>/buttonNorth
        Sprint d950df9d-7cca-490c-b711-5b3beab2d0eb Button
            Keyboard: <Keyboard>/leftShift
            GamePad: <Gamepad>/leftStickPress
        Crouch 55cdd4ca-6c04-4ad1-b48d-479cc573a267 Button
            Keyboard: <Keyboard>/leftCtrl
            Keyboard: <Keyboard>/c
            GamePad: <Gamepad>/rightStickPress
        XRay 7c2d1f4e-d3a9-46dc-bb37-63942573c5c1 Button
            Keyboard: <Keyboard>/i
            GamePad: <Gamepad>/leftShoulder pressRelease

        map Fleet cb08e339-eea5-413b-8a88-b86aedd7298d

        map VehicleBase 9e4779aa-55f6-48ec-a6d9-8dafd0ae8844
        UnlockMouse 3e160f11-cea7-45a4-b190-73739cfec42d Button check
            : <Keyboard>/leftAlt
            GamePad: <Gamepad>/select
        SelectFirst 68da4096-9d6b-496b-a8f4-4e6822c140e2 Button Button
            Keyboard: <Keyboard>/1
            GamePad: <Gamepad>/dpad/up
        SelectSecond 727fe1b4-0fcd-43b2-b2a1-09985fe9e5c3 Button Button
            Keyboard: <Keyboard>/2
            GamePad: <Gamepad>/dpad/right
        SelectThird 8a077533-f77b-44a5-8962-55d7cd45ab5e Button Button
            Keyboard: <Keyboard>/3
            GamePad: <Gamepad>/dpad/down
        SelectForth e8d204db-782c-4132-9998-b708b6f2411b Button Button
            Keyboard: <Keyboard>/4
            GamePad: <Gamepad>/dpad/left
        SelectFifth de9f91a3-c145-4d0c-b341-63317544215a Button Button
            Keyboard: <Keyboard>/5
            GamePad: none
        SelectSixth c04f1738-ac35-451a-93b8-345bcb7248de Button Button
            Keyboard: <Keyboard>/6
            GamePad: none
        SelectSeventh dd64f6eb-4f2d-498a-8282-168eced5cdef Button Button
            Keyboard: <Keyboard>/7
            GamePad: none
        SelectEighth de6bf55a-58c7-48f0-9436-55544bcfa6f1 Button Button
            Keyboard: <Keyboard>/8
            GamePad: none
        SelectNinth a66f1ab7-45ac-4846-8dc5-e5ff4ff45f78 Button Button
            Keyboard: <Keyboard>/9
            GamePad: none
        CameraScroll 1a1c48d7-f307-4718-94e0-3ff6385baa97 Button Button
            Keyboard: <Mouse>/scroll/y
        TacticAction 8571c6af-886b-44b0-a9e9-e23bb14bf2c4 Button Button
            Keyboard: <Keyboard>/f3
            GamePad: none
        F3 7ef9c9f3-9184-4c1c-9945-d31ce68f7c58 Button Button
            : <Keyboard>/f3
        F4 bc2a50b8-c686-408d-95a6-85d848d85c66 Button Button
            Keyboard: <Keyboard>/f4
            GamePad: none
        F5 faf453d3-47c0-4976-8e3d-effa55da7c3c Button Button
            Keyboard: <Keyboard>/f5
            GamePad: none
        F6 d3954ffc-863c-47f9-9667-e378681e4abe Button Button
            Keyboard: <Keyboard>/f6
            GamePad: none
        F7 2dc16bdd-d2c2-400c-8249-95010a850e05 Button Button
            Keyboard: <Keyboard>/f7
            GamePad: none
        F8 f3891035-029b-4d7e-b21c-218e3b44ed9d Button Button
            Keyboard: <Keyboard>/f8
            GamePad: none
        F9 10df9c56-7f87-4fb4-9151-1262bfc813be Button
            Keyboard: <Keyboard>/f9
            GamePad: none
        OpenMiniMap 18f84198-5da8-4231-a7d9-fd46e99811e5 Button
            : <Keyboard>/m
            GamePad: none

        map FreeCamera 84ddbc80-7003-417e-ac7b-3cb55ac54a52
        Move d8064afb-d113-42fa-b539-307976855154 Button
            Keyboard: vector "2D Vector" (up <Keyboard>/w, down <Keyboard>/s, left <Keyboard>/a, right <Keyboard>/d)
            GamePad: vector "2D Vector" (up <Gamepad>/leftStick/up, down <Gamepad>/leftStick/down, left <Gamepad>/leftStick/left, right <Gamepad>/leftStick/right)
        ChangeHeight f905f8e8-9988-4c6a-baa9-5cc0a55466db Button Button
            Keyboard: axis "1D Axis" (negative <Keyboard>/q, positive <Keyboard>/e)

        map Radar 0eac5d5f-3cc7-451b-82df-42b6e5b34da8
        RadarToggle 3ab6bbc3-b6cd-433f-9135-25ec7398ead6 Button
            Keyboard: modifier "OneModifier" (modifier <Keyboard>/leftCtrl, binding <Keyboard>/r)
            GamePad: none
        RadarSwitchMode 34552aad-e6e7-43a2-8de0-d2d0ecb95749 Button
            Keyboard: modifier "OneModifier" (modifier <Keyboard>/leftCtrl, binding <Keyboard>/b)
            GamePad: none
        RadarSwitchSignal ba7de83c-1ee6-4383-8d23-4f4c28820edf Button
            Keyboard: modifier "OneModifier" (modifier <Keyboard>/leftCtrl, binding <Keyboard>/a)
            GamePad: none
        RadarLock 30f7ed28-3224-4b1d-ae82-c157acfbc787 Button
            Keyboard: modifier "OneModifier" (modifier <Keyboard>/leftCtrl, binding <Keyboard>/f)
            GamePad: none
        RadarSelectTarget 5f917785-ff07-4665-b9c6-b8aba8f183bf Button
            Keyboard: modifier "OneModifier" (modifier <Keyboard>/leftCtrl, binding <Keyboard>/t)
            GamePad: none
        RadarCycleRange ac10093e-b39e-4420-a7d6-2b16215cf602 Button
            Keyboard: modifier "OneModifier" (modifier <Keyboard>/ctrl, binding <Keyboard>/q)
            GamePad: none
        RadarACM a2dce93a-1c47-4138-b62e-49684b6473e8 Button
            Keyboard: modifier "OneModifier" (modifier <Keyboard>/ctrl, binding <Keyboard>/w)
            GamePad: none
        ChaffDeploy 878a35af-0748-4b9a-bc93-426fce7f587f Button
            Keyboard: modifier "OneModifier" (modifier <Keyboard>/ctrl, binding <Keyboard>/c)
            GamePad: none
        """;
}
