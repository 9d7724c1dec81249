; Installs the program for one user, without administrator rights. `scripts/installer.mjs` gives VERSION, SOURCE (the
; folder with the program) and OUT.
Unicode true
Target amd64-unicode
!ifdef UNCOMPRESSED
  SetCompress off
!else
  SetCompressor /SOLID lzma
!endif
RequestExecutionLevel user
ManifestDPIAware true

!define NAME "ゼルコーラQ4"
!define STILL_RUNS "${NAME} が動いています。終了してから「再試行」を押してください。"
!define USER_KEY "Software\Zelkora\Q4"
!define PROGRAMS_KEY "Software\Microsoft\Windows\CurrentVersion\Uninstall\ZelkoraQ4"
!define FILE_TYPE "Zelkora.Q4.Project"

!include LogicLib.nsh
!include MUI2.nsh
!include nsDialogs.nsh

Name "${NAME}"
OutFile "${OUT}"
BrandingText "${NAME} ${VERSION}"
AutoCloseWindow true
ShowInstDetails nevershow
ShowUninstDetails nevershow
VIProductVersion "${VERSION}.0"
VIAddVersionKey /LANG=1041 "ProductName" "${NAME}"
VIAddVersionKey /LANG=1041 "FileDescription" "${NAME} セットアップ"
VIAddVersionKey /LANG=1041 "FileVersion" "${VERSION}"
VIAddVersionKey /LANG=1041 "LegalCopyright" ""
VIAddVersionKey /LANG=1041 "ProductVersion" "${VERSION}"

!define MUI_ICON "icon.ico"
!define MUI_UNICON "icon.ico"
Page custom askUserName keepUserName
!insertmacro MUI_PAGE_INSTFILES
!insertmacro MUI_UNPAGE_CONFIRM
!insertmacro MUI_UNPAGE_INSTFILES
!insertmacro MUI_LANGUAGE "Japanese"

Var userName
Var userNameField

; Installing and uninstalling remove this folder, so no option of the command line may name another one.
!macro useFixedFolder
  StrCpy $INSTDIR "$LOCALAPPDATA\Programs\ZelkoraQ4"
!macroend

; Windows lets nobody write into a program that runs. It is never ended by force: a chart may be unsaved.
!macro waitUntilProgramHasEnded
  ${Do}
    ${IfNot} ${FileExists} "$INSTDIR\ZelkoraQ4.exe"
      ${Break}
    ${EndIf}
    ClearErrors
    FileOpen $0 "$INSTDIR\ZelkoraQ4.exe" a
    ${IfNot} ${Errors}
      FileClose $0
      ${Break}
    ${EndIf}
    ${IfNot} ${Cmd} `MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "${STILL_RUNS}" /SD IDCANCEL IDRETRY`
      SetErrorLevel 2
      Quit
    ${EndIf}
  ${Loop}
!macroend

!macro tellWindowsOfFileTypes
  System::Call "shell32::SHChangeNotify(i 0x08000000, i 0, p 0, p 0)"
!macroend

Function .onInit
  !insertmacro useFixedFolder
FunctionEnd

Function un.onInit
  !insertmacro useFixedFolder
FunctionEnd

Function askUserName
  !insertmacro MUI_HEADER_TEXT "利用者の確認" "${NAME} を使う人の名前を確認してください。"
  ReadRegStr $userName HKCU "${USER_KEY}" "ConsentUserName"
  nsDialogs::Create 1018
  Pop $0
  ${NSD_CreateLabel} 0 0 100% 12u "利用者の名前"
  Pop $0
  ${NSD_CreateText} 0 13u 100% 13u "$userName"
  Pop $userNameField
  ${NSD_SetTextLimit} $userNameField 80
  ${NSD_CreateLabel} 0 32u 100% 24u "画面のタイトルに表示します。空欄のままでも使えます。"
  Pop $0
  ${NSD_SetFocus} $userNameField
  nsDialogs::Show
FunctionEnd

Function keepUserName
  ${NSD_GetText} $userNameField $userName
FunctionEnd

Section
  !insertmacro waitUntilProgramHasEnded
  ; Files of an older program have other names.
  RMDir /r "$INSTDIR"
  SetOutPath "$INSTDIR"
  File /r "${SOURCE}/*"
  WriteUninstaller "$INSTDIR\uninstall.exe"
  CreateShortcut "$SMPROGRAMS\${NAME}.lnk" "$INSTDIR\ZelkoraQ4.exe"

  ${IfNot} ${Silent}
    ${If} $userName == ""
      DeleteRegValue HKCU "${USER_KEY}" "ConsentUserName"
    ${Else}
      WriteRegStr HKCU "${USER_KEY}" "ConsentUserName" "$userName"
    ${EndIf}
  ${EndIf}

  WriteRegStr HKCU "Software\Classes\.zelkora" "" "${FILE_TYPE}"
  WriteRegStr HKCU "Software\Classes\${FILE_TYPE}" "" "ゼルコーラQ4データ"
  WriteRegStr HKCU "Software\Classes\${FILE_TYPE}\DefaultIcon" "" '"$INSTDIR\ZelkoraQ4.exe",0'
  WriteRegStr HKCU "Software\Classes\${FILE_TYPE}\shell\open\command" "" '"$INSTDIR\ZelkoraQ4.exe" "%1"'
  !insertmacro tellWindowsOfFileTypes

  WriteRegStr HKCU "${PROGRAMS_KEY}" "DisplayName" "${NAME}"
  WriteRegStr HKCU "${PROGRAMS_KEY}" "DisplayVersion" "${VERSION}"
  WriteRegStr HKCU "${PROGRAMS_KEY}" "DisplayIcon" "$INSTDIR\ZelkoraQ4.exe"
  WriteRegStr HKCU "${PROGRAMS_KEY}" "InstallLocation" "$INSTDIR"
  WriteRegStr HKCU "${PROGRAMS_KEY}" "UninstallString" '"$INSTDIR\uninstall.exe"'
  WriteRegStr HKCU "${PROGRAMS_KEY}" "QuietUninstallString" '"$INSTDIR\uninstall.exe" /S'
  WriteRegDWORD HKCU "${PROGRAMS_KEY}" "NoModify" 1
  WriteRegDWORD HKCU "${PROGRAMS_KEY}" "NoRepair" 1
SectionEnd

Function .onInstSuccess
  ${IfNot} ${Silent}
    Exec '"$INSTDIR\ZelkoraQ4.exe"'
  ${EndIf}
FunctionEnd

; The user's projects, their backups, the key that opens these, and the recorded name stay.
Section Uninstall
  !insertmacro waitUntilProgramHasEnded
  RMDir /r "$INSTDIR"
  Delete "$SMPROGRAMS\${NAME}.lnk"
  ReadRegStr $0 HKCU "Software\Classes\.zelkora" ""
  ${If} $0 == "${FILE_TYPE}"
    DeleteRegKey HKCU "Software\Classes\.zelkora"
  ${EndIf}
  DeleteRegKey HKCU "Software\Classes\${FILE_TYPE}"
  !insertmacro tellWindowsOfFileTypes
  DeleteRegKey HKCU "${PROGRAMS_KEY}"
SectionEnd
