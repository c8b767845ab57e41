/*
 * Declares the callbacks for receivers of menu actions, with each interface serving as the type
 * argument of its InputActionGroup in MenuControl. Names must agree across the class: the action
 * Exit in Description is looked up as map["Exit"] and has OnExit here, so renaming an action
 * touches all three.
 */
namespace Vantrel.Core;

// One interface for each action map, with a method for each of its actions.
public sealed partial class MenuControl
{
    public interface IMenuActions
    {
        void OnExit(InputActionContext context);
        void OnGamePadMenu(InputActionContext context);
        void OnTab(InputActionContext context);
        void OnLeftAlt(InputActionContext context);
        void OnLeftShift(InputActionContext context);
        /// <summary>
        /// Bound to &lt;Keyboard&gt;/ctrl, whereas LeftShift names the left key.
        /// </summary>
        void OnLeftCtrl(InputActionContext context);
        void OnRightMouseButton(InputActionContext context);
    }

    public interface IUIActions
    {
        void OnNavigate(InputActionContext context);
        void OnSubmit(InputActionContext context);
        void OnCancel(InputActionContext context);
        void OnPoint(InputActionContext context);
        void OnClick(InputActionContext context);
        void OnScrollWheel(InputActionContext context);
        void OnMiddleClick(InputActionContext context);
        /// <summary>
        /// Shares the right mouse button with OnRightMouseButton, but its action is PassThrough
        /// instead of Button.
        /// </summary>
        void OnRightClick(InputActionContext context);
        void OnTrackedDevicePosition(InputActionContext context);
        void OnTrackedDeviceOrientation(InputActionContext context);
    }

    public interface IFreeCameraActions
    {
        /// <summary>
        /// The action is an axis: S is its negative side, W its positive.
        /// </summary>
        void OnForwardBackward(InputActionContext context);
        void OnRightLeft(InputActionContext context);
        void OnUpDown(InputActionContext context);
    }

    public interface IWorkshopActions
    {
        void OnNone(InputActionContext context);
        void OnMove(InputActionContext context);
        void OnRotate(InputActionContext context);
        void OnScale(InputActionContext context);
        void OnReDo(InputActionContext context);
        void OnUndo(InputActionContext context);
        /// <summary>
        /// The binding is C without a modifier, so it does not itself require Ctrl.
        /// </summary>
        void OnCopy(InputActionContext context);
        void OnCut(InputActionContext context);
        void OnPaste(InputActionContext context);
        void OnFocus(InputActionContext context);
        /// <summary>
        /// D is also the positive side of RightLeft.
        /// </summary>
        void OnDuplicate(InputActionContext context);
        void OnDelete(InputActionContext context);
    }

    public interface IDeathCameraActions
    {
        /// <summary>
        /// Bound to Space and the gamepad's south button.
        /// </summary>
        void OnSkip(InputActionContext context);
    }

    public interface IGlobalChatActions
    {
        void OnSendMessage(InputActionContext context);
        void OnShowGlobalChat(InputActionContext context);
    }
}
