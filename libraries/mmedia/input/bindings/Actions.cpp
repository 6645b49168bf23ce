/*
 * Holds the table of viewer actions, which ties an action's names to the function that makes its
 * command and to its default key or mouse input with modifiers. Readers get the table through
 * GetActions and call the stored function with the services at hand; no command exists before
 * that. The table is a compile-time constant, so it can be read even while other static objects
 * are being initialised.
 */
#include "mmedia/input/bindings/Actions.h"

#include "mmedia/input/commands/DragCommands.h"
#include "mmedia/input/commands/ViewCommands.h"
#include "mmedia/input/commands/kxGLCommandContinuousRotate.h"

namespace mmedia
{

namespace
{

// Gives commands with different constructors one signature, so that a plain function pointer fits
// in the table; this is why input is a parameter even where it goes unused. The command is created
// with new and returned as a raw pointer, so the caller has to take charge of it.
template <class Command>
misc::kxCommand* New(const ActionServicePointer& service, const InputStatePointer& input)
{
    // The branch has to be if constexpr: the one not taken isn't instantiated, so a command needs
    // just the constructor that matches its base. With an ordinary if, both calls would have to
    // compile for every command.
    if constexpr (std::is_base_of_v<kxGLInputCommand, Command>)
        return new Command(service, input);
    else
        return new Command(service);
}

// The modifiers are combined with |, as in ctrl | alt, and a row that names none takes the default
// of Action.
constexpr std::uint16_t shift = misc::kxKeyCombination::shift;
constexpr std::uint16_t ctrl = misc::kxKeyCombination::ctrl;
constexpr std::uint16_t alt = misc::kxKeyCombination::alt;

// Among the rows that name an input, no two share both the input and the modifiers: lMouse alone
// rotates, with shift it zooms, and with shift | alt it zooms out at the mouse position. A new row
// has to keep to that, or one input would stand for two actions. Some rows have no function, such
// as the two for the rotational centre, which have no default input either, and the tool jump,
// which has one. Whoever calls the function has to check it for null first. The digits of the
// views don't follow the order of the rows: left and right have 3 and 4, top and bottom 5 and 6.
constexpr Action actions[] = {
    {L"Action_Zoom_In", L"ZOOMIN", New<kxGLCommandZoomIn>, L"Z"},
    {L"Action_Zoom_Out", L"ZOOMOUT", New<kxGLCommandZoomOut>, L"Z", shift},
    {L"Action_Mouse_Position_Zoom_In", L"MOUSEPOSITIONZOOMIN", New<kxGLCommandMousePositionZoomIn>, L"X"},
    {L"Action_Mouse_Position_Zoom_Out", L"MOUSEPOSITIONZOOMOUT", New<kxGLCommandMousePositionZoomOut>, L"X", shift},
    {L"Action_Fit", L"FIT", New<kxGLCommandFit>, L"F"},
    {L"Action_Move_Up", L"MOVEUP", New<kxGLCommandMoveUp>, L"UpArrw", ctrl},
    {L"Action_Move_Down", L"MOVEDOWN", New<kxGLCommandMoveDown>, L"DnArrw", ctrl},
    {L"Action_Move_Left", L"MOVELEFT", New<kxGLCommandMoveLeft>, L"LftArrw", ctrl},
    {L"Action_Move_Right", L"MOVERIGHT", New<kxGLCommandMoveRight>, L"RtArrw", ctrl},
    {L"Action_Vertical_Rotate_Up", L"VERTICALROTATEUP", New<kxGLCommandVerticalRotateUp>, L"UpArrw"},
    {L"Action_Vertical_Rotate_Down", L"VERTICALROTATEDOWN", New<kxGLCommandVerticalRotateDown>, L"DnArrw"},
    {L"Action_Horizontal_Rotate_Left", L"HORIZONTALROTATELEFT", New<kxGLCommandHorizontalRotateLeft>, L"LftArrw"},
    {L"Action_Horizontal_Rotate_Right", L"HORIZONTALROTATERIGHT", New<kxGLCommandHorizontalRotateRight>, L"RtArrw"},
    {L"Action_Orbital_Rotate_Left", L"ORBITALROTATELEFT", New<kxGLCommandOrbitalRotateLeft>, L"LftArrw", alt},
    {L"Action_Orbital_Rotate_Right", L"ORBITALROTATERIGHT", New<kxGLCommandOrbitalRotateRight>, L"RtArrw", alt},
    {L"Action_FrontView", L"FRONTVIEW", New<kxGLCommandFrontView>, L"1", ctrl},
    {L"Action_BackView", L"BACKVIEW", New<kxGLCommandBackView>, L"2", ctrl},
    {L"Action_TopView", L"TOPVIEW", New<kxGLCommandTopView>, L"5", ctrl},
    {L"Action_BottomView", L"BOTTOMVIEW", New<kxGLCommandBottomView>, L"6", ctrl},
    {L"Action_LeftView", L"LEFTVIEW", New<kxGLCommandLeftView>, L"3", ctrl},
    {L"Action_RightView", L"RIGHTVIEW", New<kxGLCommandRightView>, L"4", ctrl},
    {L"Action_IsometricView", L"ISOMETRICVIEW", New<kxGLCommandIsometricView>, L"7", ctrl},
    // Mapping files have this spelling.
    {L"Action_Rotate_Ninety_Left", L"ROTATENIGHTYLEFT", New<kxGLCommandRotateNinetyLeft>, L"LftArrw", shift},
    {L"Action_Rotate_Ninety_Right", L"ROTATENIGHTYRIGHT", New<kxGLCommandRotateNinetyRight>, L"RtArrw", shift},
    {L"Action_Rotate_Ninety_Up", L"ROTATENIGHTYUP", New<kxGLCommandRotateNinetyUp>, L"UpArrw", shift},
    {L"Action_Rotate_Ninety_Down", L"ROTATENIGHTYDOWN", New<kxGLCommandRotateNinetyDown>, L"DnArrw", shift},
    {L"Action_Previous_View", L"PREVIOUSVIEW", New<kxGLCommandPreviousView>, L"Z", ctrl},
    {L"Action_Mouse_Move", L"MOUSEMOVE", New<kxGLCommandMouseMove>, L"rMouse"},
    {L"Action_Lock_Horizon_Rotate", L"LOCKHORIZONROTATION", New<kxGLCommandLockHorizonRotate>, L"rMouse", alt},
    {L"Action_Continuous_Rotate", L"CONTINUOUSROTATION", New<kxGLCommandContinuousRotate>, L"rMouse", ctrl | alt},
    {L"Action_Mouse_Rotate", L"MOUSEROTATE", New<kxGLCommandMouseRotate>, L"lMouse", alt},
    {L"Action_Mouse_Zoom", L"MOUSEZOOM", New<kxGLCommandMouseZoom>, L"lMouse", shift},
    {L"Action_Mouse_Position_Zoom", L"MOUSEPOSITIONZOOM", New<kxGLCommandMousePositionZoom>, L"wMouse"},
    {L"Action_Mouse_Position_Zoom_Invert", L"MOUSEPOSITIONZOOMINVERT", New<kxGLCommandMousePositionZoomInvert>,
     L"wMouse", shift},
    {L"Action_Mouse_Position_Zoom_In_M", L"MOUSEPOSITIONZOOMINM", New<kxGLCommandMousePositionZoomInM>, L"lMouse",
     ctrl},
    {L"Action_Mouse_Position_Zoom_Out_M", L"MOUSEPOSITIONZOOMOUTM", New<kxGLCommandMousePositionZoomOutM>, L"lMouse",
     shift | alt},
    {L"Action_Pick_Rotational_Center", L"MOUSEPICKROTATIONALCENTER"},
    {L"Action_Release_Rotational_Center", L"MOUSERELEASEROTATIONALCENTER"},
    {L"Action_Mouse_Rotate_Sphere", L"MOUSEROTATESPHERE", New<kxGLCommandMouseRotateSphere>, L"rMouse", ctrl},
    {L"Action_Mouse_Rotate_Pos", L"MOUSEROTATEPOS", New<kxGLCommandMouseRotatePos>, L"lMouse"},
    {L"Action_SpaceBall_Move", L"SPACEBALLMOVE", New<kxGLCommandSpaceBallMove>, L"SbMove"},
    {L"Action_SpaceBall_Zero", L"SPACEBALLZERO", New<kxGLCommandSpaceBallZero>, L"SbZero"},
    {L"Action_SpaceBall_Button_Down", L"SPACEBALLBUTTONDOWN", New<kxGLCommandSpaceBallButtonDown>, L"SbButtDwn"},
    {L"Action_SpaceBall_Button_Up", L"SPACEBALLBUTTONUP", New<kxGLCommandSpaceBallButtonUp>, L"SbButtUp"},
    {L"Action_Mouse_Position_ToolJump", L"MOUSEPOSITIONTOOLJUMP", nullptr, L"dlMouse"},
    {L"Action_Screen_Save", L"SCREENSAVE", New<kxGLCommandScreenSave>, L"S", shift | ctrl | alt},
    {L"Action_Save_Viewer", L"SAVEVIEWER", New<kxGLCommandSaveViewer>, L"S", shift | ctrl},
    {L"Action_Load_Viewer", L"LOADVIEWER", New<kxGLCommandLoadViewer>, L"L", shift | ctrl},
};

} // namespace

// The span refers to the table itself and copies nothing. The table has static storage, so the
// span and pointers to its rows stay valid as long as the program runs. Its length comes from the
// array, so a new row needs no change here.
std::span<const Action> GetActions()
{
    return actions;
}

} // namespace mmedia
